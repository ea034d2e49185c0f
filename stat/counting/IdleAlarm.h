#pragma once

#include "platform/windows/Messages.h"
#include "platform/windows/WindowObject.h"

namespace ExtStat {

/// Wakes the thread's message loop after each period, so that idle handlers run even when the user is away.
class IdleAlarm {
public:
    explicit IdleAlarm(UINT period) : m_period(period) {
        m_window.Create({.parent = HWND_MESSAGE});
        Restart();
    }

    void Restart() { SetTimer(m_window.Handle(), 1, m_period, nullptr); }

private:
    const UINT m_period;
    WindowObject m_window;
};

} // namespace ExtStat
