#pragma once

#include <string>
#include <string_view>

namespace Probe {

/// What looks as if a text had been written in one encoding and read in another; empty for a sound text.
std::string FindEncodingFault(std::wstring_view text);

} // namespace Probe
