#include "directory/mapobj/MapObjFilters.h"

#include "city/City.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/engine/project/ObjectsNear.h"

#include <cmath>
#include <numbers>

using namespace jqMap;

namespace {

constexpr double kAlongStreetMetres = 50;
constexpr double kAroundObjectMetres = 500;
constexpr int kCircleVertices = 24;

class AreaFilter : public FilterBase {
public:
    explicit AreaFilter(GeoObject area) : m_area(std::move(area)) {}

    bool Accepts(const GeoObject& geometry) const override { return m_area.Intersects(geometry); }

private:
    GeoObject m_area;
};

class StreetFilter final : public FilterBase {
public:
    StreetFilter(GeoObject street, double distance) : m_street(std::move(street)), m_distance(distance) {}

    bool Accepts(const GeoObject& geometry) const override {
        return m_street.DistanceTo(geometry, kToArea) <= m_distance;
    }

private:
    GeoObject m_street;
    double m_distance;
};

class RadiusFilter final : public AreaFilter {
public:
    RadiusFilter(const GeoRect& around, double radius) : AreaFilter(MakeCirclePolygon(around, radius)) {}

private:
    static GeoObject MakeCirclePolygon(const GeoRect& around, double radius) {
        const tagGeoPoint centre{around.x1 / 2 + around.x2 / 2, around.y1 / 2 + around.y2 / 2};
        std::vector<tagGeoPoint> vertices;
        for (int vertex = 0; vertex < kCircleVertices; ++vertex) {
            const double angle = 2 * std::numbers::pi * vertex / kCircleVertices;
            vertices.push_back(
                {ToCoordinate(centre.x + radius * std::cos(angle)), ToCoordinate(centre.y + radius * std::sin(angle))});
        }
        return GeoObject(GeoComplex(kPartRing, std::move(vertices), kOuterRing));
    }
};

} // namespace

std::unique_ptr<FilterBase> MakeMapObjFilter(City& city, PlaceOfKind bound) {
    const GeoObject* geometry = FindMapObjGeometry(city, bound);
    if (!geometry)
        return nullptr;

    const IJQMapProject& map = city.GetMapProject();
    switch (UseOf(*bound.kind).extent) {
    case PlaceExtent::Area: return std::make_unique<AreaFilter>(*geometry);
    case PlaceExtent::Line: return std::make_unique<StreetFilter>(*geometry, MetresToMapUnits(map, kAlongStreetMetres));
    default: return std::make_unique<RadiusFilter>(*geometry, MetresToMapUnits(map, kAroundObjectMetres));
    }
}
