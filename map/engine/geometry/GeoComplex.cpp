#include "map/engine/geometry/GeoComplex.h"

#include "map/engine/geometry/Chains.h"
#include "map/engine/geometry/ExactVector.h"
#include "map/engine/geometry/GeoBytes.h"
#include "map/engine/geometry/GeoMatrix.h"
#include "map/engine/geometry/RingCrossings.h"

#include <utility>

namespace jqMap {
namespace {

int Sign(double value) {
    return (value > 0) - (value < 0);
}

bool IsAmong(tagGeoPoint point, GeoChain points) {
    return std::ranges::find(points, point) != points.end();
}

bool HaveCommonPoint(GeoChain a, GeoChain b) {
    return std::ranges::find_first_of(a, b) != a.end();
}

std::array<tagGeoPoint, 2> Ends(GeoChain points) {
    return {points.front(), points.back()};
}

/// The index of the last equal point, or -1.
std::ptrdiff_t LastIndexOf(tagGeoPoint point, GeoChain points) {
    return points.rend() - std::find(points.rbegin(), points.rend(), point) - 1;
}

template <class Measure>
double SmallestOver(GeoChain points, const Measure& measure) {
    double smallest = std::numeric_limits<double>::max();
    for (std::size_t i = 0; i < points.size() && smallest > 0; ++i)
        smallest = std::min(smallest, measure(points[i]));
    return smallest;
}

} // namespace

GeoComplex::GeoComplex(int type, std::vector<tagGeoPoint> points, int orientation) {
    Assign(type, std::move(points), orientation);
}

void GeoComplex::Assign(int type, std::vector<tagGeoPoint> points, int orientation) {
    Attach(type, GeoRect(), std::move(points), 0);
    PointsBoundingRect(m_points, *this);
    if (m_type != kPartRing)
        return;
    CloseRing();
    m_orientation = Sign(GetArea());
    if (orientation != 0 && orientation != m_orientation) {
        ReversePoints(m_points);
        m_orientation = orientation;
    }
}

void GeoComplex::Attach(int type, const GeoRect& bounds, std::vector<tagGeoPoint> points, int orientation) {
    SetBounds(bounds);
    m_type = type;
    m_points = std::move(points);
    m_orientation = orientation;
}

void GeoComplex::SetType(int type) {
    if (std::exchange(m_type, type) == type || type != kPartRing)
        return;
    CloseRing();
    if (m_orientation == 0)
        m_orientation = Sign(GetArea());
}

void GeoComplex::CloseRing() {
    if (!m_points.empty() && m_points.front() != m_points.back())
        m_points.push_back(m_points.front());
}

void GeoComplex::SetEmpty() {
    GeoRect::SetEmpty();
    m_points.clear();
}

double GeoComplex::GetLength() const {
    return m_type == kPartPolyline ? ChainLength(m_points) : 0;
}

double GeoComplex::GetArea() const {
    if (m_type != kPartRing || m_points.size() < 3)
        return 0;
    ExactProduct twice = 0;
    for (std::size_t i = 1; i < m_points.size(); ++i) {
        const tagGeoPoint from = m_points[i - 1];
        const tagGeoPoint to = m_points[i];
        twice += ExactProduct{std::int64_t{to.x} - from.x} * (std::int64_t{to.y} + from.y);
    }
    return static_cast<double>(twice) / 2;
}

double GeoComplex::GetPerimeter() const {
    return m_type == kPartRing ? ChainLength(m_points) : 0;
}

bool GeoComplex::ContainsPoint(tagGeoPoint point) const {
    if (!IsUsable() || !GeoRect::ContainsPoint(point))
        return false;
    return m_type == kPartRing ? PointInPolygon(point, m_points) : IsAmong(point, m_points);
}

bool GeoComplex::ContainsAnyOf(GeoChain points) const {
    return std::ranges::any_of(points, [this](tagGeoPoint point) { return ContainsPoint(point); });
}

bool GeoComplex::ContainsAllOf(GeoChain points) const {
    return std::ranges::all_of(points, [this](tagGeoPoint point) { return ContainsPoint(point); });
}

bool GeoComplex::Intersects(const GeoSet& other) const {
    if (IsEmpty() || other.IsEmpty() || !IsUsable())
        return false;
    switch (other.GetKind()) {
    case kKindRect: return IntersectsRect(static_cast<const GeoRect&>(other));
    case kKindComplex: return IntersectsPart(static_cast<const GeoComplex&>(other));
    default: return other.Intersects(*this);
    }
}

bool GeoComplex::OutlineIntersects(const GeoRect& rect) const {
    if (!IsUsable() || !BoundsMeet(rect))
        return false;
    return std::ranges::any_of(m_points, [&](tagGeoPoint point) { return rect.ContainsPoint(point); }) ||
           (m_type != kPartPoints && PolylineCrossesRect(rect, m_points));
}

bool GeoComplex::IntersectsRect(const GeoRect& rect) const {
    return OutlineIntersects(rect) || (m_type == kPartRing && ContainsPoint(rect.GetMin()));
}

bool GeoComplex::IntersectsPart(const GeoComplex& other) const {
    if (!other.IsUsable() || !BoundsMeet(other))
        return false;
    if (other.m_type == kPartPoints)
        return ContainsAnyOf(other.m_points);
    if (m_type == kPartPoints)
        return other.ContainsAnyOf(m_points);
    return PolylinesIntersect(m_points, other.m_points) ||
           (other.m_type == kPartRing && other.ContainsPoint(m_points.front())) ||
           (m_type == kPartRing && ContainsPoint(other.m_points.front()));
}

bool GeoComplex::Contains(const GeoSet& other) const {
    if (IsEmpty() || other.IsEmpty() || !IsUsable())
        return false;
    switch (other.GetKind()) {
    case kKindRect: return ContainsRect(static_cast<const GeoRect&>(other));
    case kKindComplex: return ContainsPart(static_cast<const GeoComplex&>(other));
    default: return other.IsWithin(*this);
    }
}

bool GeoComplex::ContainsRect(const GeoRect& rect) const {
    return m_type == kPartRing && BoundsCover(rect) && ContainsPoint(rect.GetMin()) &&
           !PolylineCrossesRect(rect, m_points);
}

bool GeoComplex::ContainsPart(const GeoComplex& other) const {
    if (!other.IsUsable() || other.m_type > m_type || !BoundsCover(other) || !ContainsAllOf(other.m_points))
        return false;
    if (other.m_type == kPartPoints)
        return true;
    return m_type == kPartRing ? ChainInsideRing(other.m_points, m_points) : ContainsStretch(other);
}

/// All points of `line` are known to be points of this polyline; it must not skip any of those between its ends.
bool GeoComplex::ContainsStretch(const GeoComplex& line) const {
    const std::ptrdiff_t start = LastIndexOf(line.m_points.front(), m_points);
    const std::ptrdiff_t end = LastIndexOf(line.m_points.back(), m_points);
    return line.ContainsAllOf(GeoChain(m_points).subspan(std::min(start, end), std::abs(end - start) + 1));
}

bool GeoComplex::IsWithin(const GeoSet& other) const {
    if (IsEmpty() || other.IsEmpty() || !IsUsable())
        return false;
    if (other.GetKind() == kKindRect)
        return static_cast<const GeoRect&>(other).BoundsCover(*this);
    return other.Contains(*this);
}

bool GeoComplex::Touches(const GeoSet& other) const {
    if (other.GetKind() == kKindRect || !Intersects(other))
        return false;
    if (other.GetKind() != kKindComplex)
        return other.Touches(*this);
    const auto& part = static_cast<const GeoComplex&>(other);
    return part.m_type <= m_type ? TouchesSimplerPart(part) : part.TouchesSimplerPart(*this);
}

/// The parts intersect, and the type of `other` is not above this one's.
bool GeoComplex::TouchesSimplerPart(const GeoComplex& other) const {
    if (other.m_type == kPartRing)
        return RingsTouch(other.m_points, m_points);
    const auto ends = Ends(m_points);
    const auto otherEnds = Ends(other.m_points);
    return HaveCommonPoint(m_type == kPartPolyline ? GeoChain(ends) : GeoChain(m_points),
                           other.m_type == kPartPolyline ? GeoChain(otherEnds) : GeoChain(other.m_points));
}

double GeoComplex::DistanceToPoint(tagGeoPoint point, int mode, tagGeoPoint* nearest) const {
    if (IsEmpty() || !IsUsable())
        return kNoDistance;
    const bool directed = mode == kToOutlineDirected;
    const int measure = std::min(directed ? kToOutline : mode, m_type);

    double distance = 0;
    tagGeoPoint found = point;
    tagGeoPoint direction{};
    if (measure <= kToVertices) {
        found = std::ranges::min(m_points, {}, [point](tagGeoPoint p) { return PointDistanceSquared(p, point); });
        distance = PointDistance(found, point);
    } else if (measure == kToOutline || !ContainsPoint(point)) {
        distance = DistanceToPolyline(m_points, point, &found, &direction);
    }
    if (nearest)
        *nearest = directed ? direction : found;
    return distance;
}

double GeoComplex::DistanceTo(const GeoSet& other, int mode) const {
    if (IsEmpty() || other.IsEmpty() || !IsUsable())
        return kNoDistance;
    switch (other.GetKind()) {
    case kKindRect: return DistanceToRect(static_cast<const GeoRect&>(other), mode);
    case kKindComplex: return DistanceToPart(static_cast<const GeoComplex&>(other), mode);
    default: return other.DistanceTo(*this, mode);
    }
}

double GeoComplex::DistanceToRect(const GeoRect& rect, int mode) const {
    const double fromPoints = SmallestOver(m_points, [&](tagGeoPoint p) { return rect.DistanceToPoint(p, mode); });
    if (fromPoints == 0 || m_type == kPartPoints || mode == kToVertices)
        return fromPoints;
    const auto toOutline = [this](tagGeoPoint corner) { return DistanceToPolyline(m_points, corner); };
    return std::min(fromPoints, SmallestOver(rect.AllCorners(), toOutline));
}

double GeoComplex::DistanceToPart(const GeoComplex& other, int mode) const {
    if (!other.IsUsable())
        return kNoDistance;
    const double fromOther = SmallestOver(other.m_points, [&](tagGeoPoint p) { return DistanceToPoint(p, mode); });
    if (fromOther == 0 || other.m_type == kPartPoints || mode == kToVertices)
        return fromOther;
    return std::min(fromOther, SmallestOver(m_points, [&](tagGeoPoint p) { return other.DistanceToPoint(p, mode); }));
}

void GeoComplex::Transform(const GeoTransformation& transformation, bool inverse) {
    if (IsEmpty())
        return;
    transformation.TransformInPlace(m_points, inverse);
    if (m_type == kPartRing && Sign(GetArea()) != m_orientation)
        ReversePoints(m_points);
    PointsBoundingRect(m_points, *this);
}

int GeoComplex::GetSerializedSize() const {
    const std::size_t numbers = 3 * sizeof(std::int16_t) + m_points.size() * sizeof(tagGeoPoint);
    return AttributeBlockSize() + GeoRect::GetSerializedSize() + static_cast<int>(numbers);
}

std::uint8_t* GeoComplex::Serialize(std::uint8_t* buffer) const {
    buffer = GeoRect::Serialize(WriteAttributeBlock(buffer));
    buffer = GeoBytes::Put(buffer, static_cast<std::int16_t>(m_type));
    buffer = GeoBytes::Put(buffer, static_cast<std::int16_t>(m_orientation));
    buffer = GeoBytes::PutCount(buffer, m_points.size());
    for (const tagGeoPoint point : m_points)
        buffer = GeoBytes::Put(buffer, point);
    return buffer;
}

const std::uint8_t* GeoComplex::Deserialize(std::span<const std::uint8_t> buffer) {
    const auto attributes = ReadAttributeBlock(buffer);
    GeoRect bounds;
    bounds.Deserialize(GeoBytes::TakeBytes(buffer, bounds.GetSerializedSize()));
    const auto type = GeoBytes::Take<std::int16_t>(buffer);
    const auto orientation = GeoBytes::Take<std::int16_t>(buffer);
    std::vector<tagGeoPoint> points(GeoBytes::TakeCount(buffer));
    for (tagGeoPoint& point : points)
        point = GeoBytes::Take<tagGeoPoint>(buffer);

    Attach(type, bounds, std::move(points), orientation);
    LoadAttributes(attributes);
    return buffer.data();
}

} // namespace jqMap
