#pragma once

#include "plugins/layers/kml/TKMLGeometry.h"

namespace LumoLayer {

/// Tuples are parted by white space, which may also stand beside the commas inside them. Of a tuple's values the first
/// three count, and a single one is a latitude.
std::vector<TKMLCoordinate> TextToCoordinates(std::wstring_view text);

/// Parted by single spaces, with all three values.
std::wstring CoordinatesToText(const std::vector<TKMLCoordinate>& tuples);

} // namespace LumoLayer
