#pragma once

#include "map/engine/geometry/GeoComplex.h"

#include <vector>

namespace jqMap {

/// A shape made of parts, with the identity of its record. A copy is deep and has the attributes too.
class GeoObject final : public GeoRectExt {
public:
    GeoObject() = default;
    explicit GeoObject(GeoComplex part) { AddPart(std::move(part)); }

    /// The part's index; -1, and nothing added, for an empty part.
    int AddPart(GeoComplex part);
    /// Returns the part, whose place the last one takes; an empty part when there is no such index.
    GeoComplex RemovePart(int index);
    const std::vector<GeoComplex>& GetParts() const { return m_parts; }
    int GetPartCount() const { return static_cast<int>(m_parts.size()); }
    const GeoComplex& GetPart(int index) const { return m_parts.at(index); }

    /// The record's OID in its table.
    std::uint32_t GetObjectId() const { return m_objectId; }
    void SetObjectId(std::uint32_t id) { m_objectId = id; }
    /// The numeric id of the object's layer.
    std::int32_t GetLayerCode() const { return m_layerCode; }
    void SetLayerCode(std::int32_t code) { m_layerCode = code; }

    /// The index + 1 of the part that is hit, negative for a hole; 0 for none. A ring is hit from inside, unless the
    /// point lies in a hole (which `firstHit` does not look for); with `outlineOnly`, like every other part, when it
    /// meets the square of `radius` around the point.
    int HitTestPart(tagGeoPoint point, int radius, bool outlineOnly, bool firstHit) const;

    void LoadAttributes(std::span<const std::uint8_t> bytes) { GetAttributes().Load(bytes, kNoLegacyLayout); }

    GeoKind GetKind() const override { return kKindObject; }
    bool IsEmpty() const override { return m_parts.empty(); }
    /// Keeps the object id, the layer code and the attributes.
    void SetEmpty() override;
    double GetLength() const override;
    /// Holes subtract.
    double GetArea() const override;
    double GetPerimeter() const override;
    bool Intersects(const GeoSet& other) const override;
    bool Contains(const GeoSet& other) const override;
    bool IsWithin(const GeoSet& other) const override;
    bool Touches(const GeoSet& other) const override;
    /// In some part and in no hole. (ContainsPoint tests only the bounds.)
    bool IsPointInArea(tagGeoPoint point) const override;
    double DistanceTo(const GeoSet& other, int mode) const override;
    double DistanceToPoint(tagGeoPoint point, int mode, tagGeoPoint* nearest = nullptr) const override;
    void Transform(const GeoTransformation& transformation, bool inverse) override;
    int GetSerializedSize() const override;
    std::uint8_t* Serialize(std::uint8_t* buffer) const override;
    const std::uint8_t* Deserialize(std::span<const std::uint8_t> buffer) override;

private:
    void UpdateBounds();
    bool ContainsSimple(const GeoSet& other) const;

    std::vector<GeoComplex> m_parts;
    std::uint32_t m_objectId = 0;
    std::int32_t m_layerCode = 0;
};

} // namespace jqMap
