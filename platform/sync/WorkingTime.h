#pragma once

#include "platform/Types.h"

#include <ctime>

namespace Platform {

/// Milliseconds that this thread has worked. It stands still while other programs have the processor.
inline UINT WorkingTime() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<UINT>(time.tv_sec * 1000 + time.tv_nsec / 1'000'000);
}

} // namespace Platform
