#pragma once

#include "platform/Types.h"

/// Milliseconds of a steady clock; wraps after 49 days. Code that waits for a tick count must sleep, not spin: under
/// the virtual clock no time passes otherwise.
DWORD GetTickCount();
/// As GetTickCount, but it never wraps, and goes on while the computer sleeps.
std::uint64_t GetTickCount64();
void Sleep(DWORD milliseconds);

/// While one exists, it stands in for the real clock in GetTickCount, Sleep, time-outs and window timers, for all
/// threads. It jumps to the nearest deadline when its own thread, and all that have windows or come from CreateThread,
/// wait. One of these that blocks outside the platform layer (`join`, a future) counts as working: waits then take
/// their real time, and at least two seconds.
/// Tests with windows use TestDrive, which has one.
class VirtualClock {
public:
    VirtualClock();
    ~VirtualClock();
    VirtualClock(const VirtualClock&) = delete;
    VirtualClock& operator=(const VirtualClock&) = delete;
};
