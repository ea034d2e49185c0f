#pragma once

#include "platform/drawing/DeviceContexts.h"

// A logical point lands on the device pixel
//     (point - window origin) * viewport extent / window extent + viewport origin.
// `previous` may be null.

/// The extents count. While they differ, drawing is smoothed, and the context is no source for blits.
constexpr int MM_ANISOTROPIC = 8;

/// Returns the mode that it replaces, 0 on failure. MM_TEXT sets both extents to 1.
int SetMapMode(HDC dc, int mode);

BOOL SetWindowOrgEx(HDC dc, int x, int y, POINT* previous);

/// Extents are positive. They stay as they are in MM_TEXT.
BOOL SetWindowExtEx(HDC dc, int width, int height, SIZE* previous);
BOOL SetViewportExtEx(HDC dc, int width, int height, SIZE* previous);
