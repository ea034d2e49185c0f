#pragma once

#include "map/engine/geometry/GeoPoint.h"

namespace jqMap {

/// Converts `count` points, none when it is not positive. `in` and `out` may be the same array.
class GeoTransformation {
public:
    virtual ~GeoTransformation() = default;

    virtual void Transform(const tagGeoPoint* in, tagGeoPoint* out, int count) const = 0;
    virtual void Transform(const GeoDoublePoint* in, tagGeoPoint* out, int count) const = 0;
    virtual void InverseTransform(const tagGeoPoint* in, tagGeoPoint* out, int count) const = 0;

    void TransformInPlace(std::span<tagGeoPoint> points, bool inverse) const;
};

/// Sends (x, y) to (a x + b y + tx, c x + d y + ty); results are cut by ToCoordinate. A new matrix changes nothing.
class GeoMatrix : public GeoTransformation {
public:
    void SetMatrix(double newA, double newB, double newC, double newD, double newTx, double newTy);
    double Determinant() const { return a * d - c * b; }

    void Transform(const tagGeoPoint* in, tagGeoPoint* out, int count) const override;
    void Transform(const GeoDoublePoint* in, tagGeoPoint* out, int count) const override;
    /// A matrix without an inverse sends every point to (0, 0).
    void InverseTransform(const tagGeoPoint* in, tagGeoPoint* out, int count) const override;

    double a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;
};

} // namespace jqMap
