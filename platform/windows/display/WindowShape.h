#pragma once

#include "platform/drawing/raster/Region.h"

#include <optional>

namespace Platform {

/// The part of a top-level window of so many pixels that shows, from its top left corner, with round corners of so many
/// units. Nothing for the whole rectangle.
std::optional<Region> ShapeInPixels(double cornerRadius, SIZE pixels, Fineness fineness);

} // namespace Platform
