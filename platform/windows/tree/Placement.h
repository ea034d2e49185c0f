#pragma once

#include "platform/Types.h"

namespace Platform {

/// The size is kept within what a window can have.
RECT MakeRect(POINT position, SIZE size);

/// In the middle of a window that is on the screen, else of the monitor that the program was on last; and inside the
/// work area when it fits.
RECT CentredRect(SIZE size, HWND over);

// For the window's own thread.

void SendSize(HWND window);

/// Without WM_SHOWWINDOW, and without touching focus or activation. `activates` if Activate follows.
void SetVisible(HWND window, bool visible, bool activates = false);

} // namespace Platform
