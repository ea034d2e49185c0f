#pragma once

#include <functional>

namespace Testing {

/// Runs the checks in a newly started copy of the test program, with a scratch folder of its own. For what a process
/// does only once, and for changes to its environment or user. Make it the test's only statement.
void InFreshProcess(const std::function<void()>& checks);

} // namespace Testing
