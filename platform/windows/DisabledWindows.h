#pragma once

#include "platform/windows/Windows.h"

#include <vector>

namespace Platform {

/// Keeps windows disabled while a dialog is open, whatever others enable meanwhile. Several may hold one window, and
/// end in any order.
class DisabledWindows {
public:
    explicit DisabledWindows(std::vector<HWND> windows);
    ~DisabledWindows() { Enable(); }
    DisabledWindows(const DisabledWindows&) = delete;
    DisabledWindows& operator=(const DisabledWindows&) = delete;

    /// Do this before the dialog disappears, so that one of them can become active.
    void Enable();

private:
    std::vector<HWND> m_windows;
};

} // namespace Platform
