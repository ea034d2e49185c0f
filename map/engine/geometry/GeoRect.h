#pragma once

#include "map/engine/geometry/GeoSet.h"

#include <algorithm>
#include <array>

namespace jqMap {

/// A rectangle from the minimum corner (x1, y1) to the maximum corner (x2, y2), borders included.
/// For a part or an object, which derive from it, these are the bounds.
class GeoRect : public GeoSet {
public:
    /// The empty rectangle.
    GeoRect() = default;
    GeoRect(std::int32_t xa, std::int32_t ya, std::int32_t xb, std::int32_t yb) { SetRect(xa, ya, xb, yb); }
    GeoRect(tagGeoPoint a, tagGeoPoint b) : GeoRect(a.x, a.y, b.x, b.y) {}

    /// Takes two opposite corners in either order.
    void SetRect(std::int32_t xa, std::int32_t ya, std::int32_t xb, std::int32_t yb) {
        x1 = std::min(xa, xb);
        y1 = std::min(ya, yb);
        x2 = std::max(xa, xb);
        y2 = std::max(ya, yb);
    }

    void GetCorners(tagGeoPoint& minimum, tagGeoPoint& maximum) const;
    tagGeoPoint GetMin() const { return {x1, y1}; }
    tagGeoPoint GetMax() const { return {x2, y2}; }
    /// In the order in which equally near corners are preferred.
    std::array<tagGeoPoint, 4> AllCorners() const { return {{{x1, y1}, {x2, y2}, {x1, y2}, {x2, y1}}}; }
    std::int64_t SpanX() const { return std::int64_t{x2} - x1; }
    std::int64_t SpanY() const { return std::int64_t{y2} - y1; }

    /// The plain rectangle, also of a part or an object.
    GeoRect GetBounds() const { return *this; }
    /// These two compare the four numbers only, whatever the operands are.
    bool BoundsMeet(const GeoRect& other) const {
        return x2 >= other.x1 && y2 >= other.y1 && other.x2 >= x1 && other.y2 >= y1;
    }
    bool BoundsCover(const GeoRect& other) const {
        return x1 <= other.x1 && y1 <= other.y1 && other.x2 <= x2 && other.y2 <= y2;
    }

    GeoKind GetKind() const override { return kKindRect; }
    bool IsEmpty() const override { return x1 == kNoCoordinate && x2 == kNoCoordinate && y1 == y2; }
    void SetEmpty() override { x1 = y1 = x2 = y2 = kNoCoordinate; }
    double GetArea() const override;
    double GetPerimeter() const override;
    /// Each contains the other.
    bool IsEqual(const GeoSet& other) const override;
    bool Intersects(const GeoSet& other) const override;
    bool Contains(const GeoSet& other) const override;
    bool IsNear(const GeoSet& other, double tolerance) const override;
    bool IsNearPoint(tagGeoPoint point, double tolerance) const override;
    double DistanceTo(const GeoSet& other, int mode) const override;
    double DistanceToPoint(tagGeoPoint point, int mode, tagGeoPoint* nearest = nullptr) const override;
    void Transform(const GeoTransformation& transformation, bool inverse) override;
    int GetSerializedSize() const override;
    std::uint8_t* Serialize(std::uint8_t* buffer) const override;
    const std::uint8_t* Deserialize(std::span<const std::uint8_t> buffer) override;
    virtual bool ContainsPoint(tagGeoPoint p) const { return x1 <= p.x && p.x <= x2 && y1 <= p.y && p.y <= y2; }

    std::int32_t x1 = kNoCoordinate;
    std::int32_t y1 = kNoCoordinate;
    std::int32_t x2 = kNoCoordinate;
    std::int32_t y2 = kNoCoordinate;

protected:
    void SetBounds(const GeoRect& bounds) { GeoRect::operator=(bounds); }
};

/// The smallest rectangle that covers the bounds of both; an empty operand does not count.
GeoRect Union(const GeoRect& a, const GeoRect& b);

/// What the bounds of both have in common; empty unless a.Intersects(b).
GeoRect Intersection(const GeoRect& a, const GeoRect& b);

} // namespace jqMap
