#include "map/engine/geometry/Chains.h"

#include "map/engine/geometry/ExactVector.h"
#include "map/engine/geometry/SegmentPairs.h"

#include <algorithm>

namespace jqMap {
namespace {

/// Whether the edge passes the level of the point at or left of it. An edge owns its lower end only.
bool EdgeCounts(tagGeoPoint point, tagGeoPoint a, tagGeoPoint b) {
    if (a.y > b.y)
        std::swap(a, b);
    if (point.y < a.y || point.y >= b.y || point.x < std::min(a.x, b.x))
        return false;
    const ExactVector edge = VectorBetween(a, b);
    const ExactProduct scaledX = ExactProduct{a.x} * edge.y + ExactProduct{VectorBetween(a, point).y} * edge.x;
    return scaledX / edge.y <= point.x;
}

bool SegmentCrossesRect(const GeoRect& rect, tagGeoPoint a, tagGeoPoint b) {
    if (!rect.BoundsMeet(GeoRect(a, b)))
        return false;
    if (a.x == b.x)
        return true;
    const double slope = (double(b.y) - a.y) / (double(b.x) - a.x);
    const double atLeft = std::trunc(a.y + slope * (double(rect.x1) - a.x));
    const double atRight = std::trunc(a.y + slope * (double(rect.x2) - a.x));
    return std::max(atLeft, atRight) >= rect.y1 && std::min(atLeft, atRight) <= rect.y2;
}

/// 0 <= numerator / denominator < 1
bool IsProperFraction(ExactProduct numerator, ExactProduct denominator) {
    return denominator > 0 ? numerator >= 0 && numerator < denominator : numerator <= 0 && numerator > denominator;
}

std::int32_t Rounded(double value) {
    return ToCoordinate(std::floor(value + 0.5));
}

bool SegmentsMeet(const ChainStretch& a, const ChainStretch& b) {
    return std::ranges::find_first_of(a.points, b.points) != a.points.end() ||
           SegmentIntersection(FirstSegment(a), FirstSegment(b));
}

struct Nearest {
    tagGeoPoint point;
    double squaredDistance;
};

Nearest NearestOnSegment(tagGeoPoint start, tagGeoPoint end, tagGeoPoint point) {
    const ExactVector segment = VectorBetween(start, end);
    const ExactProduct along = Dot(VectorBetween(start, point), segment);
    const ExactProduct squaredLength = Dot(segment, segment);
    if (along <= 0)
        return {start, PointDistanceSquared(start, point)};
    if (along >= squaredLength)
        return {end, PointDistanceSquared(end, point)};

    const double side = SideValue(start, end, point);
    const tagGeoPoint foot{static_cast<std::int32_t>(start.x + segment.x * along / squaredLength),
                           static_cast<std::int32_t>(start.y + segment.y * along / squaredLength)};
    return {foot, side * side / static_cast<double>(squaredLength)};
}

} // namespace

void ReversePoints(std::span<tagGeoPoint> points) {
    std::ranges::reverse(points);
}

void PointsBoundingRect(GeoChain points, GeoRect& rect) {
    if (points.empty())
        return;
    tagGeoPoint low = points[0];
    tagGeoPoint high = points[0];
    for (const tagGeoPoint point : points) {
        low = {std::min(low.x, point.x), std::min(low.y, point.y)};
        high = {std::max(high.x, point.x), std::max(high.y, point.y)};
    }
    rect.SetRect(low.x, low.y, high.x, high.y);
}

double ChainLength(GeoChain points) {
    double length = 0;
    for (std::size_t i = 1; i < points.size(); ++i)
        length += PointDistance(points[i - 1], points[i]);
    return length;
}

double SideValue(tagGeoPoint a, tagGeoPoint b, tagGeoPoint c) {
    return static_cast<double>(Cross(VectorBetween(a, c), VectorBetween(a, b)));
}

bool PointInPolygon(tagGeoPoint point, GeoChain ring) {
    if (ring.empty())
        return false;
    bool inside = false;
    tagGeoPoint previous = ring.back();
    for (const tagGeoPoint vertex : ring) {
        if (vertex == point)
            return true;
        inside ^= EdgeCounts(point, previous, vertex);
        previous = vertex;
    }
    return inside;
}

bool SegmentIntersection(GeoSegment p, GeoSegment q, tagGeoPoint* crossing) {
    if (!GeoRect(p.start, p.end).BoundsMeet(GeoRect(q.start, q.end)) || p.start == p.end || q.start == q.end)
        return false;
    if (crossing)
        *crossing = p.start;
    if (p.start == q.start)
        return true;

    const ExactVector alongP = VectorBetween(p.start, p.end);
    const ExactVector alongQ = VectorBetween(q.start, q.end);
    const ExactVector gap = VectorBetween(p.start, q.start);
    const ExactProduct denominator = Cross(alongP, alongQ);
    if (!IsProperFraction(Cross(gap, alongQ), denominator) || !IsProperFraction(Cross(gap, alongP), denominator))
        return false;

    const double share = static_cast<double>(Cross(gap, alongQ)) / static_cast<double>(denominator);
    if (crossing)
        *crossing = {Rounded(p.start.x + share * alongP.x), Rounded(p.start.y + share * alongP.y)};
    return true;
}

bool PolylineCrossesRect(const GeoRect& rect, GeoChain points) {
    if (rect.IsEmpty())
        return false;
    if (points.size() == 1)
        return rect.ContainsPoint(points[0]);
    const auto crosses = [&](tagGeoPoint a, tagGeoPoint b) { return SegmentCrossesRect(rect, a, b); };
    return std::ranges::adjacent_find(points, crosses) != points.end();
}

bool PolylinesIntersect(GeoChain a, GeoChain b) {
    return AnySegmentPair({a}, {b}, SegmentsMeet);
}

double DistanceToPolyline(GeoChain points, tagGeoPoint point, tagGeoPoint* nearest, tagGeoPoint* segmentVector,
                          int* segmentIndex) {
    if (points.empty())
        return kNoDistance;
    Nearest best{points[0], PointDistanceSquared(points[0], point)};
    std::size_t bestEnd = 0;
    for (std::size_t i = 1; i < points.size(); ++i) {
        if (points[i - 1] == points[i])
            continue;
        const Nearest candidate = NearestOnSegment(points[i - 1], points[i], point);
        if (bestEnd == 0 || candidate.squaredDistance < best.squaredDistance) {
            best = candidate;
            bestEnd = i;
        }
    }

    if (nearest)
        *nearest = best.point;
    if (segmentVector)
        *segmentVector = bestEnd == 0 ? tagGeoPoint{} : PointSub(points[bestEnd], points[bestEnd - 1]);
    if (segmentIndex)
        *segmentIndex = std::max(static_cast<int>(bestEnd), 1);
    return std::sqrt(best.squaredDistance);
}

} // namespace jqMap
