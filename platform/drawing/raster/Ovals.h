#pragma once

#include "platform/drawing/raster/Geometry.h"

#include <vector>

namespace Platform {

/// The outline of a box (both corners inside it) whose corners are quarters of an ellipse `corner` pixels wide and
/// high; a corner as large as the box makes it an ellipse. It runs counter-clockwise and ends at its first point.
/// Curves are given pixel by pixel, unless they are thousands of pixels long.
std::vector<Point> RoundedOutline(const Extent& box, Point corner);

/// The part of the box's ellipse counter-clockwise from the ray through `start` to the ray through `end`.
std::vector<Point> ArcOutline(const Extent& box, Point start, Point end);

} // namespace Platform
