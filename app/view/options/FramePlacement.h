#pragma once

#include "platform/Rect.h"
#include "platform/windows/Desktop.h"

/// Whether a frame's rectangle is worth keeping and restoring: it reaches no farther than one screen beyond the screen.
inline bool IsNearTheScreen(const RECT& rect) {
    const int width = GetSystemMetrics(SM_CXFULLSCREEN), height = GetSystemMetrics(SM_CYFULLSCREEN);
    return rect.left >= -width && rect.top >= -height && rect.right <= 2 * width && rect.bottom <= 2 * height;
}
