#pragma once

// What lies around a window's client area: its border, its own scroll bars, and the size grip where those meet. All
// calls are for the window's thread, take the lock themselves, and get points on the screen.

#include "platform/windows/scrolling/Slider.h"

#include <memory>

namespace Platform {

struct FrameBars {
    Slider horizontal{false};
    Slider vertical{true};
    int heldPart = 0;  ///< The HT code of what the user has pressed.
    SIZE gripOffset{}; ///< From the pointer to the top-level window's far corner.

    Slider& Bar(int which) { return which == SB_VERT ? vertical : horizontal; }
};

/// Null when the window is gone.
std::shared_ptr<FrameBars> BarsOf(HWND window);

int HitTestFrame(HWND window, POINT point);
void PaintFrame(HWND window);

/// From the press until the release, the mouse comes to the window as WM_NCMOUSEMOVE and WM_NCLBUTTONUP, and whoever
/// has the capture keeps it.
void PressFrame(HWND window, int part, POINT point);
void DragFrame(HWND window, POINT point);
void ReleaseFrame(HWND window);

} // namespace Platform
