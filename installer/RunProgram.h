#pragma once

#include <string>
#include <vector>

namespace Installer {

/// What RunProgram gives when there is no such program.
constexpr int kNoProgram = 127;

/// Runs a program, which is looked for in PATH, and returns its exit code, or -1 after a signal. No shell sees the
/// arguments. What it writes goes to the open files; -1 leaves a stream as it is.
int RunProgram(std::vector<std::string> command, int output, int errors);

} // namespace Installer
