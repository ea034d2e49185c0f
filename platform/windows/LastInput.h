#pragma once

#include "platform/sync/Clock.h"
#include "platform/windows/Input.h"

struct LASTINPUTINFO {
    UINT cbSize;
    DWORD dwTime; ///< As GetTickCount counts.
};

/// When the user last touched keyboard or mouse, in any program. Fails without a display that tells it.
BOOL GetLastInputInfo(LASTINPUTINFO* input);

/// The milliseconds since then; who watches a film or talks is at work, if the desktop knows of that. Without such a
/// display only this program's input counts.
DWORD GetIdleTime();

/// When the user last touched them in this program, without a display too; 0 before the first input.
DWORD GetOwnLastInputTime();

/// False while a Wayland desktop doesn't tell: GetLastInputInfo then only knows of this and of some other programs.
bool IsAllInputSeen();

/// Whether the calling thread has yet to read the press of a key or button, or a turn of the wheel.
bool IsPressWaiting();

/// Posts the message behind all that the user has done with the windows so far, and behind what comes of that. Never
/// waits.
void PostBehindInput(HWND window, UINT message);

/// Whether the user is typing, pointing or dragging, in any program: what comes up now would hold him up, or be
/// answered unread. He still counts as busy a second later. Inline, for a plug-in may be updated before the program,
/// whose library lacks it then.
inline bool IsUserBusy() {
    constexpr DWORD kPause = 1000;
    LASTINPUTINFO input{sizeof input, 0};
    return IsPressWaiting() || GetCapture() || (GetLastInputInfo(&input) && GetTickCount() - input.dwTime < kPause);
}
