#pragma once

#include "platform/drawing/raster/Region.h"

#include <optional>

namespace Platform {

/// The part of a top-level window of so many pixels that shows, from its top left corner: that of SetWindowRgn, which
/// counts in units, or else all but the corners of a rounded window. Nothing for the whole rectangle.
std::optional<Region> ShapeInPixels(const std::optional<Region>& region, DWORD exStyle, SIZE pixels, Fineness fineness);

} // namespace Platform
