#pragma once

#include "platform/drawing/raster/ThinLines.h"

namespace Platform {

/// Draws a line of two or more pixels' width through the points, with round ends and joins. A line of even width has
/// its extra pixel on the left and on top. Each pixel is mixed once, however often the line passes it.
void DrawWideLine(const Canvas& canvas, std::span<const Point> points, int width, Dashes dashes);

} // namespace Platform
