#pragma once

#include "platform/drawing/Icons.h"

// The icons that the desktop shows for top-level windows. It scales them itself. The pictures are copied.

/// wParam: which; lParam: the icon, or null for the program's. Both kinds set the window's one icon.
constexpr UINT WM_SETICON = 0x0080;
constexpr WPARAM ICON_SMALL = 0;
constexpr WPARAM ICON_BIG = 1;

/// For the windows that are shown from now on and have no icon of their own.
void SetDefaultWindowIcon(HICON icon);

/// A module's icon resource of that number, or else its "PNG" resource, at its own size; null when there is none. The
/// handle is shared: never destroy it.
HICON LoadSharedIcon(HMODULE module, int id);
