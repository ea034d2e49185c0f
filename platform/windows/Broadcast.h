#pragma once

#include "platform/windows/Messages.h"

/// All top-level windows of this process, also the hidden ones.
inline const HWND HWND_BROADCAST = reinterpret_cast<HWND>(0xFFFF);

constexpr UINT SMTO_ABORTIFHUNG = 0x0002;

/// Sends the message to all windows at once, and waits until each has answered or the time is over: windows whose
/// thread is busy get it later. Meanwhile it answers what is sent to the calling thread. `window` must be
/// HWND_BROADCAST, the flag SMTO_ABORTIFHUNG and `result` null, since nobody's answer is told. An exception from a
/// window procedure goes to the loop of its own thread.
LRESULT SendMessageTimeoutW(HWND window, UINT message, WPARAM wParam, LPARAM lParam, UINT flags, UINT milliseconds,
                            UINT_PTR* result);
