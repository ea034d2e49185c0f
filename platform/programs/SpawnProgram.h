#pragma once

#include <functional>
#include <string>
#include <sys/types.h>
#include <vector>

namespace Platform {

/// Starts the program with that path and these arguments, in UTF-8, in a session of its own, so that it doesn't end
/// with this program's terminal. No shell sees them. 0, with errno, when it can't be started; else a thread of its own
/// tells of its end: by its exit code, or -1 after a signal. The variables ("NAME=VALUE") are added to its environment.
/// Unless it shares this program's output, what it writes is dropped: "vesk | tee log" would wait for its end too.
pid_t SpawnProgram(std::vector<std::string> command, std::function<void(int exitCode)> onEnd,
                   std::vector<std::string> variables = {}, bool sharesOutput = false);

} // namespace Platform
