#pragma once

#include <optional>
#include <vector>

namespace Platform {

/// Asks the kernel whether there was a moment at which all threads of these processes, but for the calling one, waited.
/// That covers waits of which the scheduler knows nothing: for a socket, a child process, a library's own thread. A
/// sleep in real time is no such wait, since it ends by itself.
///
/// Nothing when one of them works; else the ids of those that wait for a lock, a condition or the end of a thread.
std::optional<std::vector<int>> FindAllWaiting(const std::vector<int>& processes);

} // namespace Platform
