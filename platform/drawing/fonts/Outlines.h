#pragma once

#include "platform/drawing/raster/Canvas.h"

#include <vector>

namespace Platform {

/// In pixels from a letter's origin on the baseline; y grows downwards, and whole numbers lie between pixels.
struct OutlinePoint {
    float x;
    float y;
};

/// Straight lines that end at their first point.
using Contour = std::vector<OutlinePoint>;

/// What the contours enclose. Holes run the other way round than their surroundings.
Coverage FillOutline(const std::vector<Contour>& contours);

/// What a round pen covers along the contours.
Coverage StrokeOutline(const std::vector<Contour>& contours, int width);

} // namespace Platform
