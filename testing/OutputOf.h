#pragma once

#include <string>

namespace Testing {

/// What a shell command prints. Its status, as of waitpid, goes to `status`. Throws when no shell can be started.
std::string OutputOf(const std::string& command, int* status = nullptr);

} // namespace Testing
