#pragma once

#include "map/engine/geometry/GeoPoint.h"

#include <cstdint>
#include <span>

namespace jqMap {

class GeoTransformation;

enum GeoKind { kKindSet = 0, kKindRect = 1, kKindComplex = 2, kKindObject = 3 };

enum GeoDistanceMode : int {
    kToVertices = 0,
    kToOutline = 1,
    kToArea = 2,            ///< 0 inside and on the border
    kToOutlineDirected = 3, ///< as kToOutline, but `nearest` receives the direction of the nearest edge
};

/// The distance to something that is empty or cannot be measured.
constexpr double kNoDistance = -1;

/// Any geometry in map units. Empty operands give false, 0 or kNoDistance. One thread at a time may change an object.
class GeoSet {
public:
    virtual ~GeoSet() = default;

    virtual GeoKind GetKind() const { return kKindSet; }
    virtual bool IsEmpty() const { return true; }
    virtual void SetEmpty() {}

    virtual double GetLength() const { return 0; }
    virtual double GetArea() const { return 0; }
    virtual double GetPerimeter() const { return 0; }

    virtual bool IsEqual(const GeoSet&) const { return false; }
    virtual bool Intersects(const GeoSet&) const { return false; }
    virtual bool Contains(const GeoSet&) const { return false; }
    virtual bool IsWithin(const GeoSet& other) const { return other.Contains(*this); }
    virtual bool Touches(const GeoSet&) const { return false; }
    virtual bool IsNear(const GeoSet&, double /*tolerance*/) const { return false; }
    virtual bool IsNearPoint(tagGeoPoint, double /*tolerance*/) const { return false; }
    virtual bool IsPointInArea(tagGeoPoint) const { return false; }

    /// `mode` is a GeoDistanceMode.
    virtual double DistanceTo(const GeoSet&, int /*mode*/) const { return kNoDistance; }
    virtual double DistanceToPoint(tagGeoPoint, int /*mode*/, tagGeoPoint* /*nearest*/ = nullptr) const {
        return kNoDistance;
    }

    virtual void Transform(const GeoTransformation&, bool /*inverse*/) {}

    virtual int GetSerializedSize() const { return 0; }
    /// Writes GetSerializedSize bytes and returns the position after them. Throws JqException for more points or
    /// parts than the form can count.
    virtual std::uint8_t* Serialize(std::uint8_t* buffer) const = 0;
    /// Returns the position after the bytes read, of which nothing is kept. Throws JqException when they end early.
    virtual const std::uint8_t* Deserialize(std::span<const std::uint8_t> buffer) = 0;

protected:
    GeoSet() = default;
    GeoSet(const GeoSet&) = default;
    GeoSet& operator=(const GeoSet&) = default;
};

} // namespace jqMap
