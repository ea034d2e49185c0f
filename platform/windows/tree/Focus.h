#pragma once

#include "platform/windows/tree/Window.h"

namespace Platform {

// These need the lock.

/// Where the focus goes when a top-level window becomes active.
HWND RememberedFocus(const Window& root);

/// For a top-level window that has just become visible, and that `Activate` is about to follow or not. A desktop
/// decides who gets the keys when it shows the window: later it would first call for the user's attention.
FrameRequests RequestsOnShowing(const Window& window, bool activates);

// These take the lock themselves, and are for the window's own thread.

/// Makes a top-level window the active one of its thread. When it is visible, it comes to the front, unless the user is
/// at work in another program. Others are left alone.
void Activate(HWND window);

/// The thread's active window, or else its uppermost that can be active, if it is on the screen. Null while the user is
/// at work in another program.
HWND WindowInUse();

/// While the user is at work in another program: the thread's windows by which he may come back.
std::vector<HWND> WaysBack();

/// `change` sets what enables or disables the window. When that changes its state, it gets WM_ENABLE, and one that is
/// now disabled gives up capture and focus.
void ChangeEnabled(HWND handle, void (*change)(Window& window));

/// Passes on activation, focus and capture from a window that has disappeared, and from its descendants.
void GiveUpInput(HWND window);

/// Until the top-level window is hidden or destroyed, all mouse input on the whole screen comes to it.
void GrabPointer(HWND window);

} // namespace Platform
