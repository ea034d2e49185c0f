#pragma once

#include "platform/Types.h"

// Regions and clipping. Calls that return an int tell the kind of the resulting region, or 0 on failure.

constexpr int NULLREGION = 1;
constexpr int SIMPLEREGION = 2;
constexpr int COMPLEXREGION = 3;

constexpr int RGN_AND = 1;
constexpr int RGN_DIFF = 4;
constexpr int RGN_COPY = 5;

/// The pixels that PolyPolygon would fill in this mode, as far as they lie within 32767 of the origin. Regions are
/// deleted with DeleteObject.
HRGN CreatePolyPolygonRgn(const POINT* points, const int* counts, int polygons, int fillMode);
int OffsetRgn(HRGN region, int dx, int dy);

/// Clips to a copy of the region, which is in device pixels; null with RGN_COPY ends clipping.
int ExtSelectClipRgn(HDC dc, HRGN region, int mode);

/// These take and give logical coordinates.
int IntersectClipRect(HDC dc, int left, int top, int right, int bottom);
int ExcludeClipRect(HDC dc, int left, int top, int right, int bottom);

/// The bounds of all that can be drawn on.
int GetClipBox(HDC dc, RECT* box);
BOOL RectVisible(HDC dc, const RECT* rect);
