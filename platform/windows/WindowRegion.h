#pragma once

#include "platform/Types.h"

/// A rectangle whose corners are quarters of an ellipse of that size. Like RoundRect without a pen, it is one pixel
/// narrower and lower than the box.
HRGN CreateRoundRectRgn(int left, int top, int right, int bottom, int cornerWidth, int cornerHeight);

/// Only this part of a top-level window shows, counted from its top left corner; null is all of it.
/// On success the region is no longer the caller's. The window always shows the change at once.
BOOL SetWindowRgn(HWND window, HRGN region, BOOL redraw);
