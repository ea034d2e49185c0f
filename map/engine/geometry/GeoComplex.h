#pragma once

#include "map/engine/geometry/GeoRectExt.h"

#include <vector>

namespace jqMap {

/// Only the first three take part in measures and predicates.
enum GeoPartType : int { kPartPoints = 0, kPartPolyline = 1, kPartRing = 2, kPartAnnotation = 3, kPartLogo = 4 };

/// The orientations of rings: the sign of GetArea.
constexpr int kOuterRing = 1;
constexpr int kHoleRing = -1;

/// One part of a shape: points of some GeoPartType. A ring is always closed. The part owns its points.
class GeoComplex final : public GeoRectExt {
public:
    GeoComplex() = default;
    GeoComplex(int type, std::vector<tagGeoPoint> points, int orientation = 0);

    /// Closes a ring, and reverses it when its area has not the sign of a non-zero `orientation`. Keeps the attributes.
    void Assign(int type, std::vector<tagGeoPoint> points, int orientation = 0);
    /// Stores everything as given: nothing is closed, reversed or computed.
    void Attach(int type, const GeoRect& bounds, std::vector<tagGeoPoint> points, int orientation);

    int GetType() const { return m_type; }
    /// Closes a part that becomes a ring.
    void SetType(int type);
    bool IsUsable() const { return m_type >= kPartPoints && m_type <= kPartRing; }
    int GetOrientation() const { return m_orientation; }
    const std::vector<tagGeoPoint>& GetPoints() const { return m_points; }
    int GetPointCount() const { return static_cast<int>(m_points.size()); }

    /// Accepts the bag's own form and the older layout of this part's type.
    void LoadAttributes(std::span<const std::uint8_t> bytes) { GetAttributes().Load(bytes, m_type); }
    std::vector<std::uint8_t> GetLegacyAttributes(int partType) const { return GetAttributes().LegacyBytes(partType); }

    GeoKind GetKind() const override { return kKindComplex; }
    bool IsEmpty() const override { return m_points.empty(); }
    /// Keeps the type, the orientation and the attributes.
    void SetEmpty() override;
    double GetLength() const override;
    /// Signed.
    double GetArea() const override;
    double GetPerimeter() const override;
    bool Intersects(const GeoSet& other) const override;
    bool Contains(const GeoSet& other) const override;
    bool IsWithin(const GeoSet& other) const override;
    bool Touches(const GeoSet& other) const override;
    double DistanceTo(const GeoSet& other, int mode) const override;
    double DistanceToPoint(tagGeoPoint point, int mode, tagGeoPoint* nearest = nullptr) const override;
    void Transform(const GeoTransformation& transformation, bool inverse) override;
    int GetSerializedSize() const override;
    std::uint8_t* Serialize(std::uint8_t* buffer) const override;
    const std::uint8_t* Deserialize(std::span<const std::uint8_t> buffer) override;
    /// Inside a ring; otherwise one of the points.
    bool ContainsPoint(tagGeoPoint point) const override;

    /// Intersects for a rectangle, with a ring taken as the line around it.
    bool OutlineIntersects(const GeoRect& rect) const;

private:
    void CloseRing();
    bool ContainsAnyOf(GeoChain points) const;
    bool ContainsAllOf(GeoChain points) const;
    bool IntersectsRect(const GeoRect& rect) const;
    bool IntersectsPart(const GeoComplex& other) const;
    bool ContainsRect(const GeoRect& rect) const;
    bool ContainsPart(const GeoComplex& other) const;
    bool ContainsStretch(const GeoComplex& line) const;
    bool TouchesSimplerPart(const GeoComplex& other) const;
    double DistanceToRect(const GeoRect& rect, int mode) const;
    double DistanceToPart(const GeoComplex& other, int mode) const;

    int m_type = kPartPoints;
    int m_orientation = 0;
    std::vector<tagGeoPoint> m_points;
};

} // namespace jqMap
