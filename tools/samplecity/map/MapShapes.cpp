#include "tools/samplecity/map/MapShapes.h"

namespace SampleCity {
namespace {

using namespace jqMap;

GeoComplex Part(GeoPartType type, const Line& line, int orientation = 0) {
    std::vector<tagGeoPoint> points;
    points.reserve(line.size() + 1);
    for (const Point point : line)
        points.push_back({point.x, point.y});
    return {type, std::move(points), orientation};
}

} // namespace

GeoObject PointShape(Point point, std::int32_t height) {
    GeoComplex part = Part(kPartPoints, {point});
    if (height != 0)
        part.SetHeight(height);
    return GeoObject(std::move(part));
}

GeoObject LineShape(const Line& line) {
    return GeoObject(Part(kPartPolyline, line));
}

GeoObject AreaShape(std::span<const Polygon> polygons, std::int32_t height) {
    GeoObject shape;
    const auto addRing = [&](const Line& line, int orientation) {
        GeoComplex ring = Part(kPartRing, line, orientation);
        ring.SetHeight(height);
        shape.AddPart(std::move(ring));
    };
    for (const Polygon& polygon : polygons) {
        addRing(polygon.outer, kOuterRing);
        for (const Line& hole : polygon.holes)
            addRing(hole, kHoleRing);
    }
    return shape;
}

GeoObject LogoShape(Point point, std::int32_t picture) {
    GeoComplex part = Part(kPartLogo, {point});
    part.SetLogoCode(picture);
    return GeoObject(std::move(part));
}

GeoObject WithLabelPoint(GeoObject shape, Point point) {
    shape.SetLabelPoint({point.x, point.y});
    return shape;
}

} // namespace SampleCity
