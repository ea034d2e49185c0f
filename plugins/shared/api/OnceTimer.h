#pragma once

#include "api/util/ApiCall.h"
#include "platform/windows/Messages.h"
#include "platform/windows/WindowObject.h"

/// Does something in a moment, when the program has finished what it is doing. Nothing after its own end.
class OnceTimer final : WindowObject {
public:
    static constexpr UINT kMoment = 100;

    /// Takes the place of what is still to be done. An exception ends the action, which may destroy the timer.
    void Start(std::function<void()> action, UINT milliseconds = kMoment) {
        m_action = std::move(action);
        if (!Handle())
            Create({.parent = HWND_MESSAGE});
        SetTimer(Handle(), kTimer, milliseconds, nullptr);
    }

    /// Also lets go of what the action holds.
    void Stop() {
        Destroy();
        m_action = nullptr;
    }

    bool IsRunning() const { return m_action != nullptr; }

private:
    static constexpr UINT_PTR kTimer = 1;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message != WM_TIMER)
            return WindowObject::OnMessage(message, wParam, lParam);
        KillTimer(Handle(), kTimer);
        ApiCall(std::exchange(m_action, nullptr));
        return 0;
    }

    std::function<void()> m_action;
};
