#pragma once

#include "platform/windows/WindowObject.h"

#include <functional>

/// Calls a function once, from the message loop.
class Alarm final : private WindowObject {
public:
    explicit Alarm(std::function<void()> onTime) : m_onTime(std::move(onTime)) { Create({.parent = HWND_MESSAGE}); }

    /// In place of an earlier time.
    void Set(UINT milliseconds) { SetTimer(Handle(), 1, milliseconds, nullptr); }
    void Stop() { KillTimer(Handle(), 1); }

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message != WM_TIMER)
            return WindowObject::OnMessage(message, wParam, lParam);
        Stop();
        m_onTime();
        return 0;
    }

    std::function<void()> m_onTime;
};
