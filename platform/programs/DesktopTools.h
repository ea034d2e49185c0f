#pragma once

#include <atomic>
#include <functional>
#include <future>
#include <string>
#include <vector>

namespace Platform {

/// Starts one of the desktop's tools, such as xdg-open, in a session of its own, so that what it opens doesn't end with
/// this program's terminal. No shell sees the arguments, which are UTF-8. The result is the tool's exit code, once it
/// has ended, or -1; it is invalid when there is no such tool.
std::future<int> StartDesktopTool(std::vector<std::string> command);

/// Called once, on any thread.
using LaunchIdReceiver = std::function<void(const std::string& id)>;

/// By its id the desktop knows that the user has just asked for what the tool opens, and shows its window in front.
/// Empty without a desktop. The display puts its own function here.
extern std::atomic<void (*)(LaunchIdReceiver)> requestLaunchId;

} // namespace Platform
