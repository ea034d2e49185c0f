#pragma once

#include <functional>
#include <string_view>

namespace Platform::Html {

/// Is told of each selector, rule and declaration that is not understood, as it was written.
using DropHandler = std::function<void(std::string_view text)>;

/// Writes it to the debugger output, unless that has been done lately.
void ReportDropped(std::string_view text);

} // namespace Platform::Html
