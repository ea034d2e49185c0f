#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <span>

namespace jqMap {

/// A point or a vector in map units.
struct tagGeoPoint {
    std::int32_t x;
    std::int32_t y;
    bool operator==(const tagGeoPoint&) const = default;
};

struct GeoDoublePoint {
    double x;
    double y;
};

/// A run of points. It is a ring when the last one equals the first.
using GeoChain = std::span<const tagGeoPoint>;

/// The coordinate of the empty rectangle and of a point that does not exist.
constexpr std::int32_t kNoCoordinate = std::numeric_limits<std::int32_t>::max();

/// Truncates toward zero. What does not fit becomes the nearest coordinate, and not-a-number becomes 0.
constexpr std::int32_t ToCoordinate(double value) {
    using Limits = std::numeric_limits<std::int32_t>;
    if (value >= Limits::max())
        return Limits::max();
    if (value > Limits::min())
        return static_cast<std::int32_t>(value);
    return value < 0 ? Limits::min() : 0;
}

/// Sums and differences stop at the ends of the coordinate range instead of overflowing.
constexpr tagGeoPoint PointAdd(tagGeoPoint p, tagGeoPoint q) {
    return {ToCoordinate(double(p.x) + q.x), ToCoordinate(double(p.y) + q.y)};
}

constexpr tagGeoPoint PointSub(tagGeoPoint p, tagGeoPoint q) {
    return {ToCoordinate(double(p.x) - q.x), ToCoordinate(double(p.y) - q.y)};
}

constexpr tagGeoPoint PointScale(tagGeoPoint p, double factor) {
    return {ToCoordinate(p.x * factor), ToCoordinate(p.y * factor)};
}

constexpr tagGeoPoint PointPerp(tagGeoPoint p) {
    return {p.y, ToCoordinate(-double(p.x))};
}

constexpr double PointDot(tagGeoPoint p, tagGeoPoint q) {
    return static_cast<double>(static_cast<long double>(p.x) * q.x + static_cast<long double>(p.y) * q.y);
}

constexpr double PointCross(tagGeoPoint p, tagGeoPoint q) {
    return static_cast<double>(static_cast<long double>(p.x) * q.y - static_cast<long double>(p.y) * q.x);
}

inline double PointLength(tagGeoPoint p) {
    return std::sqrt(PointDot(p, p));
}

constexpr double PointDistanceSquared(tagGeoPoint a, tagGeoPoint b) {
    const double dx = double(a.x) - b.x;
    const double dy = double(a.y) - b.y;
    return dx * dx + dy * dy;
}

inline double PointDistance(tagGeoPoint a, tagGeoPoint b) {
    return std::sqrt(PointDistanceSquared(a, b));
}

inline double ManhattanDistance(tagGeoPoint a, tagGeoPoint b) {
    return std::abs(double(a.y) - b.y) + std::abs(double(a.x) - b.x);
}

} // namespace jqMap
