#pragma once

#include <chrono>
#include <ctime>

// The date and the time of day, for all that depends on them. Under a virtual clock (Clock.h) they move with it.

using WallTime = std::chrono::system_clock::time_point;

WallTime GetWallClock();

/// In place of std::time.
std::time_t GetWallClockSeconds();

/// Holds until the virtual clock ends. Throws std::logic_error without one.
void SetWallClock(WallTime time);
