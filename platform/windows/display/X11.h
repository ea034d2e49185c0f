#pragma once

// What needs the X11 headers, whose macros and type names clash with ours. For the display thread.

#include <cstdint>

using GdkWindow = struct _GdkWindow;

namespace Platform {

/// Whatever scale the desktop asks for, a window's unit is one pixel.
void UsePhysicalPixels();

/// False without a window manager.
bool CanMaximiseWindows();

std::uint32_t ServerTime(GdkWindow* window);

} // namespace Platform
