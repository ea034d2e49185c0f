#pragma once

#include "map/engine/data/stream/DataStream.h"
#include "map/engine/geometry/GeoPoint.h"
#include "platform/Types.h"

#include <cmath>

// The point arithmetic that picture records share. Nothing overflows.
namespace jqMap::MetaPoints {

constexpr std::size_t kStoredSize = 4;

inline POINT ReadPoint(jqcmp::IDataInputStream& in) {
    return {in.ReadNumber<SHORT>(), in.ReadNumber<SHORT>()};
}

inline void WritePoint(jqcmp::IDataOutputStream& out, POINT point) {
    out.WriteNumber<SHORT>(point.x);
    out.WriteNumber<SHORT>(point.y);
}

inline POINT Truncated(double x, double y) {
    return {ToCoordinate(x), ToCoordinate(y)};
}

/// Halves go away from zero.
inline POINT Rounded(double x, double y) {
    return Truncated(x + std::copysign(0.5, x), y + std::copysign(0.5, y));
}

inline POINT Moved(POINT point, double dx, double dy) {
    return Truncated(point.x + dx, point.y + dy);
}

inline POINT Scaled(POINT point, double fx, double fy) {
    return Truncated(point.x * fx, point.y * fy);
}

/// By the angle of the vector (a, b).
inline POINT Rotated(POINT point, double a, double b) {
    const double length = std::sqrt(a * a + b * b);
    return length == 0 ? point : Rounded((a * point.x - b * point.y) / length, (b * point.x + a * point.y) / length);
}

inline GeoDoublePoint Difference(POINT to, POINT from) {
    return {double(to.x) - from.x, double(to.y) - from.y};
}

inline double Cross(GeoDoublePoint a, GeoDoublePoint b) {
    return a.x * b.y - a.y * b.x;
}

inline double Dot(GeoDoublePoint a, GeoDoublePoint b) {
    return a.x * b.x + a.y * b.y;
}

inline double Distance(POINT a, POINT b) {
    return PointDistance({a.x, a.y}, {b.x, b.y});
}

/// Not negative on the side of the line that CutHalfPlane keeps.
inline double KeptSide(POINT point, POINT onLine, POINT direction) {
    return Cross(Difference(point, onLine), {double(direction.x), double(direction.y)});
}

} // namespace jqMap::MetaPoints
