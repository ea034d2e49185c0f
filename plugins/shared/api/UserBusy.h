#pragma once

#include "platform/windows/Input.h"
#include "platform/windows/LastInput.h"

/// Whoever types or drags would answer a message box unread.
inline bool IsUserBusy() {
    constexpr DWORD kPause = 1000;
    LASTINPUTINFO input{sizeof input, 0};
    return GetCapture() || (GetLastInputInfo(&input) && GetTickCount() - input.dwTime < kPause);
}
