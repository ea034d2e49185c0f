#pragma once

#include "platform/windows/Messages.h"

namespace jqMap {

/// Holds the mouse for a window while it lives, and reads the thread's messages for a tool that tracks the pointer.
class CaptureLoop {
public:
    explicit CaptureLoop(HWND window);
    CaptureLoop(const CaptureLoop&) = delete;
    CaptureLoop& operator=(const CaptureLoop&) = delete;
    ~CaptureLoop();

    /// The next key, or message for the window, which the caller handles or passes to DispatchMessageW. False once the
    /// capture is lost or the thread is to quit.
    bool Next(MSG& message);

private:
    HWND m_window;
};

/// By the MK_ bits of a mouse message.
constexpr bool IsButtonHeld(WPARAM keys) {
    return keys & (MK_LBUTTON | MK_RBUTTON | MK_MBUTTON);
}

bool IsEscape(const MSG& message);

} // namespace jqMap
