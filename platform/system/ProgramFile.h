#pragma once

#include <string>

namespace Platform {

/// From then on GetModuleFileNameW gives this path for the program, in place of that of the running file. For a test
/// drive, which runs the program inside its own.
void SetProgramFile(std::string path);

} // namespace Platform
