#include "map/view/tools/CaptureLoop.h"

#include "platform/windows/Input.h"

namespace jqMap {

CaptureLoop::CaptureLoop(HWND window) : m_window(window) {
    SetCapture(window);
}

CaptureLoop::~CaptureLoop() {
    if (GetCapture() == m_window)
        ReleaseCapture();
}

bool CaptureLoop::Next(MSG& message) {
    if (!m_window || GetCapture() != m_window)
        return false;
    if (!GetMessageW(&message, nullptr, 0, 0)) {
        PostQuitMessage(static_cast<int>(message.wParam));
        return false;
    }
    if (GetCapture() == m_window)
        return true;
    // It was lost during the wait, so this message is no longer the tool's.
    DispatchMessageW(&message);
    return false;
}

bool IsEscape(const MSG& message) {
    return message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE;
}

} // namespace jqMap
