#pragma once

#include <exception>

namespace Stat {

void LogFailure(const std::exception& error);

/// Counting never disturbs the user: a failure of the work is logged, and the answer is false.
template <class Work>
bool Quietly(Work&& work) {
    try {
        work();
        return true;
    } catch (const std::exception& error) {
        LogFailure(error);
        return false;
    }
}

} // namespace Stat
