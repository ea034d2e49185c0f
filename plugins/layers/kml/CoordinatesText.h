#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace LumoLayer {

/// A line can have millions of them.
struct TKMLCoordinate {
    double longitude = 0;
    double latitude = 0;
    double altitude = 0;
};

/// Tuples are parted by white space, which may also stand beside the commas inside them. Of a tuple's values the first
/// three count, and a single one is a latitude. What can't be read is 0.
std::vector<TKMLCoordinate> TextToCoordinates(std::string_view text);

/// Parted by single spaces, with all three values.
std::string CoordinatesToText(const std::vector<TKMLCoordinate>& tuples);

} // namespace LumoLayer
