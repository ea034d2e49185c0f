#include "map/view/tools/CaptureLoop.h"

#include "platform/windows/Input.h"
#include "platform/windows/ThreadLoop.h"

namespace jqMap {

CaptureLoop::CaptureLoop(HWND window) : m_window(window) {
    SetCapture(window);
}

CaptureLoop::~CaptureLoop() {
    if (GetCapture() == m_window)
        ReleaseCapture();
}

bool CaptureLoop::Next(MSG& message) {
    while (m_window && GetCapture() == m_window) {
        if (!GetMessageW(&message, nullptr, 0, 0)) {
            PostQuitMessage(static_cast<int>(message.wParam));
            return false;
        }
        const bool isKey = message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST;
        if ((isKey || message.hwnd == m_window) && GetCapture() == m_window) // which may be lost during the wait
            return true;
        Platform::HandleApart(message);
    }
    return false;
}

bool IsEscape(const MSG& message) {
    return message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE;
}

} // namespace jqMap
