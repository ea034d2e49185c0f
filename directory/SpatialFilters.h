#pragma once

#include "api/idl/Directory.h"
#include "data/query/i_filter_spatial.h"
#include "platform/objects/Object.h"

#include <memory>

namespace jqMap {
class GeoObject;
}

/// An area of the map as an object of the API.
class SpatialFilterCOMObject : public Object<VeskCore::ISpatialFilter> {
public:
    explicit SpatialFilterCOMObject(std::unique_ptr<VeskData::i_filter_spatial> area) : m_area(std::move(area)) {}

    HRESULT Check(VeskCore::IMapPoint* point, VARIANT_BOOL* inside) override;

    const VeskData::i_filter_spatial& GetArea() const { return *m_area; }

private:
    std::unique_ptr<VeskData::i_filter_spatial> m_area;
};

/// The inside of a map object.
class GeoObjectSpatialFilterCOMObject final : public SpatialFilterCOMObject {
public:
    explicit GeoObjectSpatialFilterCOMObject(jqMap::GeoObject geometry);
};

ComPtr<VeskCore::ISpatialFilter> CreateSpatialFilterObject(std::unique_ptr<VeskData::i_filter_spatial> area);

/// The way back, for a query. A plug-in's filter is asked for every point, and holds none for which it fails.
std::unique_ptr<VeskData::i_filter_spatial> ReadSpatialFilter(ComPtr<VeskCore::ISpatialFilter> filter);

/// What lies within the distance of a map object, in map units.
std::unique_ptr<VeskData::i_filter_spatial> MakeVicinityFilter(jqMap::GeoObject geometry, double distance);
