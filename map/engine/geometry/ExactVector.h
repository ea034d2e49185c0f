#pragma once

#include "map/engine/geometry/GeoPoint.h"

// Differences of points and their products, wide enough to be exact for any coordinates.
namespace jqMap {

using ExactProduct = __int128;

struct ExactVector {
    std::int64_t x;
    std::int64_t y;
};

constexpr ExactVector VectorBetween(tagGeoPoint from, tagGeoPoint to) {
    return {std::int64_t{to.x} - from.x, std::int64_t{to.y} - from.y};
}

constexpr ExactProduct Cross(ExactVector a, ExactVector b) {
    return ExactProduct{a.x} * b.y - ExactProduct{a.y} * b.x;
}

constexpr ExactProduct Dot(ExactVector a, ExactVector b) {
    return ExactProduct{a.x} * b.x + ExactProduct{a.y} * b.y;
}

} // namespace jqMap
