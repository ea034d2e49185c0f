#include "platform/windows/dialog/DisabledWindows.h"

#include "platform/windows/tree/Focus.h"

namespace Platform {

DisabledWindows::DisabledWindows(std::vector<HWND> windows) : m_windows(std::move(windows)) {
    for (const HWND window : m_windows)
        HoldDisabled(window);
}

void DisabledWindows::Enable() {
    for (const HWND window : std::exchange(m_windows, {}))
        LetGoDisabled(window);
}

} // namespace Platform
