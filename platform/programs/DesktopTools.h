#pragma once

#include <future>
#include <string>
#include <vector>

namespace Platform {

/// Starts one of the desktop's tools, such as xdg-open, in a session of its own, so that what it opens doesn't end with
/// this program's terminal. No shell sees the arguments, which are UTF-8. The result is the tool's exit code, once it
/// has ended; it is invalid when there is no such tool.
std::future<int> StartDesktopTool(std::vector<std::string> command);

} // namespace Platform
