#pragma once

#include "platform/windows/tree/Window.h"

// A dialog that is larger than the screen has room for shows a part of itself, and scroll bars that lead to the rest.
// Its procedure, its controls and whoever asks for its size know nothing of that.

namespace Platform {

/// Needs the lock.
bool IsDialog(const Window& window);

/// What shows of a dialog that the program gives that place: all, or as much as there is room for.
RECT PartWithRoom(const RECT& given, DWORD style);

/// Gives the window a place, of which `shown` shows. Needs the lock.
void ShowPart(Window& window, const RECT& given, const RECT& shown);

// These take the lock themselves, and are for the window's own thread.

/// Scrolls by a message of the dialog's own bars, the wheel or a touchpad; false for others.
bool ScrollDialog(HWND dialog, UINT message, WPARAM wParam);

/// Scrolls the control's dialog as little as is needed to show it.
void RevealInDialog(HWND control);

} // namespace Platform
