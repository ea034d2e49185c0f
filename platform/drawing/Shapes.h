#pragma once

#include "platform/Types.h"

// Lines and figures: filled with the selected brush, outlined with the selected pen, never antialiased.
// A fill leaves out its right and bottom edges, a one-pixel line its last pixel. Any coordinates are safe and quick.
// Painted pixels get alpha 0.

/// CLR_INVALID for a point that is clipped away.
COLORREF SetPixel(HDC dc, int x, int y, COLORREF colour);
COLORREF GetPixel(HDC dc, int x, int y);

BOOL MoveToEx(HDC dc, int x, int y, POINT* previous);
BOOL LineTo(HDC dc, int x, int y);

/// These fail for fewer than two points.
BOOL Polyline(HDC dc, const POINT* points, int count);
BOOL Polygon(HDC dc, const POINT* points, int count);

/// Fills all polygons as one figure, so that one may be a hole in another.
BOOL PolyPolygon(HDC dc, const POINT* points, const int* counts, int polygons);

/// The outline runs along the last pixels inside the box; without a pen the figure is one pixel narrower and lower.
BOOL Rectangle(HDC dc, int left, int top, int right, int bottom);
BOOL RoundRect(HDC dc, int left, int top, int right, int bottom, int cornerWidth, int cornerHeight);
BOOL Ellipse(HDC dc, int left, int top, int right, int bottom);

/// Counter-clockwise from the ray through the start point to the ray through the end point; one ray means a full turn.
BOOL Arc(HDC dc, int left, int top, int right, int bottom, int startX, int startY, int endX, int endY);
BOOL Chord(HDC dc, int left, int top, int right, int bottom, int startX, int startY, int endX, int endY);
BOOL Pie(HDC dc, int left, int top, int right, int bottom, int startX, int startY, int endX, int endY);

BOOL FillRect(HDC dc, const RECT* rect, HBRUSH brush);
void FillSolidRect(HDC dc, const RECT& rect, COLORREF colour);
BOOL FrameRect(HDC dc, const RECT* rect, HBRUSH brush);

/// A dotted frame that a second call removes.
BOOL DrawFocusRect(HDC dc, const RECT* rect);

/// Until EndPath, lines, figures and the outlines of text are recorded instead of drawn.
BOOL BeginPath(HDC dc);
BOOL EndPath(HDC dc);

/// Draws the ended path with the pen and forgets it. Outlines of text come out antialiased and always solid.
BOOL StrokePath(HDC dc);

constexpr BYTE PT_LINETO = 2;
constexpr BYTE PT_MOVETO = 6;

/// The number of points in the ended path, curves being flattened; a capacity of 0 only counts. -1 on failure.
int GetPath(HDC dc, POINT* points, BYTE* types, int capacity);
