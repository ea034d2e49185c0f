#pragma once

#include "platform/drawing/Fineness.h"

#include <algorithm>
#include <span>

namespace Platform {

/// Wide enough for any logical coordinate plus any origin.
using Coordinate = std::int64_t;

struct Point {
    Coordinate x;
    Coordinate y;

    bool operator==(const Point&) const = default;
    constexpr Point operator+(Point other) const { return {x + other.x, y + other.y}; }
    constexpr Point operator-(Point other) const { return {x - other.x, y - other.y}; }
};

constexpr Point Widen(POINT point) {
    return {point.x, point.y};
}

/// Far outside every surface, yet sums and differences of two such values fit an int.
constexpr int Narrow(Coordinate value) {
    constexpr Coordinate kLimit = (1 << 30) - 1;
    return static_cast<int>(std::clamp(value, -kLimit, kLimit));
}

constexpr RECT NarrowRect(Point topLeft, Point bottomRight) {
    return {Narrow(topLeft.x), Narrow(topLeft.y), Narrow(bottomRight.x), Narrow(bottomRight.y)};
}

constexpr RECT Shifted(const RECT& rect, Point by) {
    return NarrowRect(Point{rect.left, rect.top} + by, Point{rect.right, rect.bottom} + by);
}

/// From units to pixels.
constexpr Point Scaled(Point units, Fineness fineness) {
    return {fineness.ToPixels(units.x), fineness.ToPixels(units.y)};
}

constexpr RECT Scaled(const RECT& units, Fineness fineness) {
    return NarrowRect(Scaled(Point{units.left, units.top}, fineness),
                      Scaled(Point{units.right, units.bottom}, fineness));
}

/// From pixels to the nearest units.
constexpr Point Unscaled(Point pixels, Fineness fineness) {
    return {fineness.ToUnits(pixels.x), fineness.ToUnits(pixels.y)};
}

constexpr RECT Unscaled(const RECT& pixels, Fineness fineness) {
    return NarrowRect(Unscaled(Point{pixels.left, pixels.top}, fineness),
                      Unscaled(Point{pixels.right, pixels.bottom}, fineness));
}

/// The units of which a pixel lies in the rectangle.
constexpr RECT UnitsAround(const RECT& pixels, Fineness fineness) {
    RECT units = Unscaled(pixels, fineness);
    const RECT reached = Scaled(units, fineness);
    units.left -= reached.left > pixels.left;
    units.top -= reached.top > pixels.top;
    units.right += reached.right < pixels.right;
    units.bottom += reached.bottom < pixels.bottom;
    return units;
}

constexpr RECT Ordered(const RECT& rect) {
    return {std::min(rect.left, rect.right), std::min(rect.top, rect.bottom), std::max(rect.left, rect.right),
            std::max(rect.top, rect.bottom)};
}

/// The smallest and the greatest coordinates of some points.
struct Extent {
    Point min;
    Point max;

    /// Whether a pixel of `rect` lies within `margin` of the extent.
    bool Touches(const RECT& rect, Coordinate margin = 0) const {
        return max.x + margin >= rect.left && min.x - margin < rect.right && max.y + margin >= rect.top &&
               min.y - margin < rect.bottom;
    }

    bool IsInside(const RECT& rect) const {
        return min.x >= rect.left && max.x < rect.right && min.y >= rect.top && max.y < rect.bottom;
    }
};

constexpr Extent ExtentOf(Point a, Point b) {
    return {{std::min(a.x, b.x), std::min(a.y, b.y)}, {std::max(a.x, b.x), std::max(a.y, b.y)}};
}

/// There must be at least one point.
constexpr Extent ExtentOf(std::span<const Point> points) {
    Extent extent{points[0], points[0]};
    for (const Point point : points) {
        extent.min = {std::min(extent.min.x, point.x), std::min(extent.min.y, point.y)};
        extent.max = {std::max(extent.max.x, point.x), std::max(extent.max.y, point.y)};
    }
    return extent;
}

/// Pixels of one row, without the one at `right`. It may be empty.
struct Span {
    int y;
    int left;
    int right;
};

/// A quotient rounded down, with a remainder that is never negative.
struct Division {
    Coordinate quotient;
    Coordinate remainder;
};

/// The divisor must be positive.
template <class Integer>
constexpr Division DivideDown(Integer dividend, Coordinate divisor) {
    const auto quotient = static_cast<Coordinate>(dividend / divisor);
    const auto remainder = static_cast<Coordinate>(dividend % divisor);
    const bool roundedUp = remainder < 0;
    return {quotient - roundedUp, remainder + (roundedUp ? divisor : 0)};
}

/// (a * b + c) / divisor, where the product may exceed 64 bits.
constexpr Division MultiplyDivideDown(Coordinate a, Coordinate b, Coordinate c, Coordinate divisor) {
    return DivideDown(static_cast<__int128>(a) * b + c, divisor);
}

} // namespace Platform
