#include "routing/car/geometry/DirectionGeometry.h"

#include "map/engine/geometry/Chains.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace VeskRouting {
namespace {

using namespace jqMap;

tagGeoPoint Interpolate(tagGeoPoint a, tagGeoPoint b, double t) {
    return {ToCoordinate(a.x + t * (double(b.x) - a.x)), ToCoordinate(a.y + t * (double(b.y) - a.y))};
}

/// Walks from `first` to the point at that distance; the last point when the line is shorter.
template <class Iterator>
PointOnLine Walk(Iterator first, std::size_t count, double distance) {
    double walked = 0;
    for (std::size_t end = 1; end < count; ++end) {
        const double step = PointDistance(first[end - 1], first[end]);
        walked += step;
        if (walked >= distance)
            return {Interpolate(first[end - 1], first[end], step > 0 ? (step - (walked - distance)) / step : 0), end};
    }
    return {first[count - 1], count - 1};
}

template <class Iterator>
tagGeoPoint HeadingPoint(Iterator first, std::size_t count, double distance) {
    const PointOnLine found = Walk(first, count, distance);
    return found.index == 1 ? first[1] : found.point;
}

} // namespace

int NormalAngle(int angle) {
    return (angle % kFullTurn + kFullTurn) % kFullTurn;
}

int AngleBetween(double ax, double ay, double bx, double by) {
    const double dot = ax * bx + ay * by;
    const double cosine = dot == 0 ? 0 : dot / (std::sqrt(bx * bx + by * by) * std::sqrt(ax * ax + ay * ay));
    if (std::abs(cosine) > 1)
        return cosine > 0 ? 0 : kHalfTurn;
    const double smaller = std::acos(cosine);
    const double clockwise = ax * by - ay * bx > 0 ? 2 * std::numbers::pi - smaller : smaller;
    return static_cast<int>(std::floor(clockwise * kHalfTurn / std::numbers::pi + 0.5));
}

int Azimuth(tagGeoPoint from, tagGeoPoint to) {
    return AngleBetween(0, 1, double(to.x) - from.x, double(to.y) - from.y);
}

int Bearing(int azimuth, bool northUp) {
    return NormalAngle(northUp ? azimuth : kHalfTurn - azimuth);
}

Compass CompassSector(int angle) {
    static constexpr int kSectorEnds[] = {22, 67, 112, 158, 202, 248, 293, 339};
    const auto end = std::ranges::upper_bound(kSectorEnds, NormalAngle(angle));
    return end == std::end(kSectorEnds) ? kNorth : static_cast<Compass>(end - kSectorEnds);
}

tagGeoPoint PointAlong(GeoChain points, double distance, bool fromStart) {
    return fromStart ? HeadingPoint(points.begin(), points.size(), distance)
                     : HeadingPoint(points.rbegin(), points.size(), distance);
}

PointOnLine PointAtFraction(GeoChain points, double fraction, double length) {
    return Walk(points.begin(), points.size(), fraction * length);
}

tagGeoPoint ProjectOnLine(tagGeoPoint p, tagGeoPoint a, tagGeoPoint b, double& parameter) {
    if (a == b)
        return a;
    parameter = PointDot(PointSub(p, a), PointSub(b, a)) / PointDistanceSquared(a, b);
    return Interpolate(a, b, parameter);
}

std::pair<tagGeoPoint, tagGeoPoint> PolylineEnds(const GeoComplex* line) {
    if (!line || line->GetPointCount() < 2)
        return {};
    return {line->GetPoints().front(), line->GetPoints().back()};
}

GeoComplex CutLine(GeoChain points, double fractionA, double fractionB, bool reversed) {
    if (points.empty())
        return {};
    const auto cutAt = [&](double fraction) { return PointAtFraction(points, fraction, ChainLength(points)); };
    const auto [low, high] = std::minmax(fractionA, fractionB);
    const PointOnLine start = low == 0 ? PointOnLine{points.front(), 1} : cutAt(low);
    const PointOnLine end = high == 1 ? PointOnLine{points.back(), points.size() - 1} : cutAt(high);

    std::vector<tagGeoPoint> stretch;
    stretch.reserve(points.size());
    stretch.push_back(start.point);
    for (std::size_t vertex = start.index; vertex < end.index; ++vertex)
        stretch.push_back(points[vertex]);
    stretch.push_back(end.point);
    if (reversed)
        std::ranges::reverse(stretch);
    return {kPartPolyline, std::move(stretch)};
}

} // namespace VeskRouting
