#pragma once

#include <compare>
#include <cstdint>
#include <limits>
#include <vector>

namespace SampleCity {

/// The position of a thing in its list of the model. Its row in the data file's table is the index plus 1.
using Index = std::uint32_t;
constexpr Index kNone = std::numeric_limits<Index>::max();

/// The row for an index; kNone gives 0, "no row".
constexpr std::uint32_t RowOf(Index index) {
    return index + 1;
}

/// A map object's number in its layer: from 1, without gaps. The numbers are given when the city is whole.
using ObjectId = std::uint32_t;

/// Centimetres; x grows east, y grows south. Both are positive all over the map.
struct Point {
    std::int32_t x = 0;
    std::int32_t y = 0;

    auto operator<=>(const Point&) const = default;
};

using Line = std::vector<Point>;

/// Rings do not repeat their first point. Seen on the map the outer ring runs clockwise, holes run the other way.
struct Polygon {
    Line outer;
    std::vector<Line> holes;
};

/// The bytes of a PNG file.
using Picture = std::vector<std::uint8_t>;

} // namespace SampleCity
