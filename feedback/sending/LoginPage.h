#pragma once

#include <string_view>

namespace Feedback {

/// Whether a network that wants a login has answered in place of the server: with an HTML page that has a form, or that
/// leads on to another one.
bool IsLoginPage(std::string_view body);

} // namespace Feedback
