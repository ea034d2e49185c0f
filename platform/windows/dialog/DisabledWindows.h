#pragma once

#include "platform/windows/Windows.h"

#include <vector>

namespace Platform {

/// Keeps windows disabled during a modal loop. Those that were disabled before stay so.
class DisabledWindows {
public:
    explicit DisabledWindows(const std::vector<HWND>& windows) {
        for (const HWND window : windows)
            if (!EnableWindow(window, FALSE))
                m_windows.push_back(window);
    }

    ~DisabledWindows() { Enable(); }
    DisabledWindows(const DisabledWindows&) = delete;
    DisabledWindows& operator=(const DisabledWindows&) = delete;

    /// Do this before the dialog disappears, so that one of them can become active.
    void Enable() {
        for (const HWND window : std::exchange(m_windows, {}))
            EnableWindow(window, TRUE);
    }

private:
    std::vector<HWND> m_windows;
};

} // namespace Platform
