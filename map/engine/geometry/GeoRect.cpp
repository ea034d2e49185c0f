#include "map/engine/geometry/GeoRect.h"

#include "map/engine/geometry/GeoBytes.h"
#include "map/engine/geometry/GeoMatrix.h"

namespace jqMap {
namespace {

/// A distance with the point or direction that goes with it.
struct Measure {
    double distance;
    tagGeoPoint nearest;
};

Measure ToNearestCorner(const GeoRect& rect, tagGeoPoint p) {
    const auto distance = [p](tagGeoPoint corner) { return PointDistance(corner, p); };
    const tagGeoPoint corner = std::ranges::min(rect.AllCorners(), {}, distance);
    return {distance(corner), corner};
}

Measure ToEdgeFromInside(const GeoRect& rect, tagGeoPoint p, bool directed) {
    const tagGeoPoint up = PointSub(rect.GetMax(), rect.GetMin());
    const tagGeoPoint down = PointSub(rect.GetMin(), rect.GetMax());
    // Of equally near edges the first counts.
    const Measure edges[] = {
        {double(rect.x2) - p.x, directed ? tagGeoPoint{0, up.y} : tagGeoPoint{rect.x2, p.y}},
        {double(p.x) - rect.x1, directed ? tagGeoPoint{0, down.y} : tagGeoPoint{rect.x1, p.y}},
        {double(rect.y2) - p.y, directed ? tagGeoPoint{up.x, 0} : tagGeoPoint{p.x, rect.y2}},
        {double(p.y) - rect.y1, directed ? tagGeoPoint{down.x, 0} : tagGeoPoint{p.x, rect.y1}},
    };
    return std::ranges::min(edges, {}, &Measure::distance);
}

tagGeoPoint DirectionOfFacingEdge(const GeoRect& rect, tagGeoPoint p) {
    const tagGeoPoint up = PointSub(rect.GetMax(), rect.GetMin());
    const tagGeoPoint down = PointSub(rect.GetMin(), rect.GetMax());
    if (p.x < rect.x1 && p.y < rect.y2)
        return {0, up.y};
    if (p.x < rect.x2 && p.y > rect.y2)
        return {up.x, 0};
    if (p.x > rect.x2 && p.y > rect.y1)
        return {0, down.y};
    if (p.x > rect.x1 && p.y < rect.y1)
        return {down.x, 0};
    return {0, 0};
}

Measure MeasureToPoint(const GeoRect& rect, tagGeoPoint p, int mode) {
    if (mode == kToVertices)
        return ToNearestCorner(rect, p);
    const bool directed = mode == kToOutlineDirected;
    if (mode != kToArea && rect.ContainsPoint(p))
        return ToEdgeFromInside(rect, p, directed);
    const tagGeoPoint foot{std::max(rect.x1, std::min(p.x, rect.x2)), std::max(rect.y1, std::min(p.y, rect.y2))};
    return {PointDistance(foot, p), directed ? DirectionOfFacingEdge(rect, p) : foot};
}

double GapBetween(const GeoRect& a, const GeoRect& b) {
    const double dx = std::max({0.0, double(b.x1) - a.x2, double(a.x1) - b.x2});
    const double dy = std::max({0.0, double(b.y1) - a.y2, double(a.y1) - b.y2});
    return std::sqrt(dx * dx + dy * dy);
}

double MarginAround(const GeoRect& inner, const GeoRect& outer) {
    return std::min({double(inner.x1) - outer.x1, double(outer.x2) - inner.x2, double(outer.y2) - inner.y2,
                     double(inner.y1) - outer.y1});
}

double BetweenCorners(const GeoRect& a, const GeoRect& b) {
    double distance = std::numeric_limits<double>::max();
    for (const tagGeoPoint corner : b.AllCorners())
        distance = std::min(distance, ToNearestCorner(a, corner).distance);
    return distance;
}

bool IsBelow(double distance, double tolerance) {
    return distance != kNoDistance && distance < tolerance;
}

} // namespace

void GeoRect::GetCorners(tagGeoPoint& minimum, tagGeoPoint& maximum) const {
    minimum = GetMin();
    maximum = GetMax();
}

double GeoRect::GetArea() const {
    return double(SpanX()) * double(SpanY());
}

double GeoRect::GetPerimeter() const {
    return 2.0 * double(SpanX() + SpanY());
}

bool GeoRect::IsEqual(const GeoSet& other) const {
    return Contains(other) && other.Contains(*this);
}

bool GeoRect::Intersects(const GeoSet& other) const {
    if (other.IsEmpty())
        return false;
    return other.GetKind() == kKindRect ? BoundsMeet(static_cast<const GeoRect&>(other)) : other.Intersects(*this);
}

bool GeoRect::Contains(const GeoSet& other) const {
    if (IsEmpty() || other.IsEmpty())
        return false;
    return other.GetKind() == kKindRect ? BoundsCover(static_cast<const GeoRect&>(other)) : other.IsWithin(*this);
}

bool GeoRect::IsNear(const GeoSet& other, double tolerance) const {
    return IsBelow(DistanceTo(other, kToArea), tolerance);
}

bool GeoRect::IsNearPoint(tagGeoPoint point, double tolerance) const {
    return IsBelow(DistanceToPoint(point, kToArea), tolerance);
}

double GeoRect::DistanceTo(const GeoSet& other, int mode) const {
    if (IsEmpty() || other.IsEmpty())
        return kNoDistance;
    if (other.GetKind() != kKindRect)
        return other.DistanceTo(*this, mode);

    const auto& rect = static_cast<const GeoRect&>(other);
    switch (mode) {
    case kToVertices: return BetweenCorners(*this, rect);
    case kToOutline: return BoundsCover(rect) ? MarginAround(rect, *this) : GapBetween(*this, rect);
    case kToArea: return GapBetween(*this, rect);
    default: return 0;
    }
}

double GeoRect::DistanceToPoint(tagGeoPoint point, int mode, tagGeoPoint* nearest) const {
    if (IsEmpty())
        return kNoDistance;
    if (mode < kToVertices || mode > kToOutlineDirected)
        return 0;
    const Measure measure = MeasureToPoint(*this, point, mode);
    if (nearest)
        *nearest = measure.nearest;
    return measure.distance;
}

void GeoRect::Transform(const GeoTransformation& transformation, bool inverse) {
    if (IsEmpty())
        return;
    tagGeoPoint corners[] = {GetMin(), GetMax()};
    for (tagGeoPoint& corner : corners)
        transformation.TransformInPlace({&corner, 1}, inverse);
    SetBounds(GeoRect(corners[0], corners[1]));
}

int GeoRect::GetSerializedSize() const {
    return 2 * sizeof(tagGeoPoint);
}

std::uint8_t* GeoRect::Serialize(std::uint8_t* buffer) const {
    return GeoBytes::Put(GeoBytes::Put(buffer, GetMin()), GetMax());
}

const std::uint8_t* GeoRect::Deserialize(std::span<const std::uint8_t> buffer) {
    const auto corners = GeoBytes::Take<std::array<tagGeoPoint, 2>>(buffer);
    SetBounds(GeoRect(corners[0], corners[1]));
    return buffer.data();
}

GeoRect Union(const GeoRect& a, const GeoRect& b) {
    if (a.IsEmpty())
        return b.IsEmpty() ? GeoRect() : b.GetBounds();
    if (b.IsEmpty())
        return a.GetBounds();
    return {std::min(a.x1, b.x1), std::min(a.y1, b.y1), std::max(a.x2, b.x2), std::max(a.y2, b.y2)};
}

GeoRect Intersection(const GeoRect& a, const GeoRect& b) {
    if (!a.Intersects(b))
        return {};
    return {std::max(a.x1, b.x1), std::max(a.y1, b.y1), std::min(a.x2, b.x2), std::min(a.y2, b.y2)};
}

} // namespace jqMap
