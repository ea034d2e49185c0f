#include "map/engine/geometry/GeoMatrix.h"

namespace jqMap {
namespace {

template <class Point>
void Apply(const GeoMatrix& m, const Point* in, tagGeoPoint* out, int count) {
    for (int i = 0; i < count; ++i) {
        const double x = in[i].x;
        const double y = in[i].y;
        out[i] = {ToCoordinate(m.a * x + m.b * y + m.tx), ToCoordinate(m.c * x + m.d * y + m.ty)};
    }
}

} // namespace

void GeoTransformation::TransformInPlace(std::span<tagGeoPoint> points, bool inverse) const {
    const int count = static_cast<int>(points.size());
    if (inverse)
        InverseTransform(points.data(), points.data(), count);
    else
        Transform(points.data(), points.data(), count);
}

void GeoMatrix::SetMatrix(double newA, double newB, double newC, double newD, double newTx, double newTy) {
    a = newA;
    b = newB;
    c = newC;
    d = newD;
    tx = newTx;
    ty = newTy;
}

void GeoMatrix::Transform(const tagGeoPoint* in, tagGeoPoint* out, int count) const {
    Apply(*this, in, out, count);
}

void GeoMatrix::Transform(const GeoDoublePoint* in, tagGeoPoint* out, int count) const {
    Apply(*this, in, out, count);
}

void GeoMatrix::InverseTransform(const tagGeoPoint* in, tagGeoPoint* out, int count) const {
    const double determinant = Determinant();
    const auto divided = [&](double value) { return determinant == 0 ? 0 : ToCoordinate(value / determinant); };
    for (int i = 0; i < count; ++i) {
        const double x = in[i].x;
        const double y = in[i].y;
        out[i] = {divided(d * x - b * y + b * ty - d * tx), divided(-c * x + a * y + c * tx - a * ty)};
    }
}

} // namespace jqMap
