#pragma once

#include "platform/drawing/raster/Canvas.h"

namespace Platform {

/// Lengths in pixels of dash, gap, dash and so on; empty for a solid line.
using Dashes = std::span<const int>;

/// Draws a line one pixel wide through the points, without its last pixel. `gaps`, which may be null, paints what lies
/// between the dashes. Clipping never moves a pixel, and a segment has the same inner pixels in both directions.
///
/// With another width, squares of so many pixels take the place of pixels, and a point is the upper left of its square.
void DrawThinLine(const Canvas& canvas, const Canvas* gaps, std::span<const Point> points, Dashes dashes,
                  int width = 1);

} // namespace Platform
