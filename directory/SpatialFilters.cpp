#include "directory/SpatialFilters.h"

#include "api/util/ApiCall.h"
#include "api/util/values/Geometry.h"
#include "map/engine/geometry/GeoObject.h"

#include <cmath>

using namespace VeskCore;
using VeskData::i_filter_spatial;
using VeskData::spatial_bounds;

namespace {

spatial_bounds BoundsAround(const jqMap::GeoRect& rect, double margin) {
    if (rect.IsEmpty())
        return VeskData::kEmptyBounds;

    const auto clamped = [](double value) {
        return static_cast<std::int32_t>(std::clamp<double>(value, INT32_MIN, INT32_MAX));
    };
    margin = std::ceil(margin);
    return {clamped(rect.x1 - margin), clamped(rect.x2 + margin), clamped(rect.y1 - margin), clamped(rect.y2 + margin)};
}

/// A map object's inside, and what lies within a distance of it.
class ObjectArea final : public i_filter_spatial {
public:
    ObjectArea(jqMap::GeoObject geometry, double distance)
        : m_geometry(std::move(geometry)), m_distance(distance), m_bounds(BoundsAround(m_geometry, distance)) {}

    bool contains(std::int32_t x, std::int32_t y) const override {
        if (!m_bounds.contains(x, y))
            return false;
        return m_geometry.IsPointInArea({x, y}) ||
               (m_distance > 0 && m_geometry.DistanceToPoint({x, y}, jqMap::kToOutline) <= m_distance);
    }

    spatial_bounds bounds() const override { return m_bounds; }

private:
    jqMap::GeoObject m_geometry;
    double m_distance;
    spatial_bounds m_bounds;
};

class FilterArea final : public i_filter_spatial {
public:
    explicit FilterArea(ComPtr<ISpatialFilter> filter)
        : m_filter(std::move(filter)), m_own(dynamic_cast<const SpatialFilterCOMObject*>(m_filter.Get())) {}

    bool contains(std::int32_t x, std::int32_t y) const override {
        if (m_own)
            return m_own->GetArea().contains(x, y);

        VARIANT_BOOL inside = VARIANT_FALSE;
        return m_filter && SUCCEEDED(m_filter->Check(VeskUtil::MakeMapPointRO(x, y).Get(), &inside)) && inside;
    }

    spatial_bounds bounds() const override {
        return m_own ? m_own->GetArea().bounds() : spatial_bounds{INT32_MIN, INT32_MAX, INT32_MIN, INT32_MAX};
    }

private:
    ComPtr<ISpatialFilter> m_filter;
    const SpatialFilterCOMObject* m_own;
};

} // namespace

HRESULT SpatialFilterCOMObject::Check(IMapPoint* point, VARIANT_BOOL* inside) {
    return ApiResult(inside, [&] {
        RequireArgument(point);
        const jqMap::tagGeoPoint place = VeskUtil::ReadMapPoint(point);
        return m_area->contains(place.x, place.y);
    });
}

GeoObjectSpatialFilterCOMObject::GeoObjectSpatialFilterCOMObject(jqMap::GeoObject geometry)
    : SpatialFilterCOMObject(std::make_unique<ObjectArea>(std::move(geometry), 0)) {}

ComPtr<ISpatialFilter> CreateSpatialFilterObject(std::unique_ptr<i_filter_spatial> area) {
    return MakeObject<SpatialFilterCOMObject>(std::move(area));
}

std::unique_ptr<i_filter_spatial> ReadSpatialFilter(ComPtr<ISpatialFilter> filter) {
    return std::make_unique<FilterArea>(std::move(filter));
}

std::unique_ptr<i_filter_spatial> MakeVicinityFilter(jqMap::GeoObject geometry, double distance) {
    return std::make_unique<ObjectArea>(std::move(geometry), distance);
}
