#pragma once

#include "platform/windows/InputHook.h"

/// For a window that comes at a click. Made while that click is handled, it keeps the second half of a double click
/// from closing the window again. All other input passes.
class SecondClickGuard {
public:
    SecondClickGuard();

private:
    enum class Awaits { Press, Release, Nothing };

    bool OnInput(const MSG& message);
    bool RepeatsClick(const MSG& press) const;

    POINT m_place;
    DWORD m_time;
    Awaits m_awaits = Awaits::Press;
    InputHook m_hook;
};
