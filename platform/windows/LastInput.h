#pragma once

#include "platform/Types.h"

struct LASTINPUTINFO {
    UINT cbSize;
    DWORD dwTime; ///< As GetTickCount counts.
};

/// When the user last touched keyboard or mouse, in any program. Fails without a display that tells it.
BOOL GetLastInputInfo(LASTINPUTINFO* input);

/// Whether the calling thread has yet to read the press of a key or button, or a turn of the wheel.
bool IsPressWaiting();
