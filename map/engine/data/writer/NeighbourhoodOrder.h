#pragma once

#include "map/engine/geometry/GeoRect.h"

#include <span>
#include <vector>

namespace jqMap::jqcmp {

/// The indexes of the rectangles along a Hilbert curve through their centres, so that any run of them lies close
/// together. Rectangles in one place keep their order.
std::vector<std::size_t> NeighbourhoodOrder(std::span<const GeoRect> rects);

} // namespace jqMap::jqcmp
