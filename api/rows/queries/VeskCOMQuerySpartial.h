#pragma once

#include "api/idl/Map.h"
#include "api/rows/queries/VeskCOMQueryBase.h"
#include "map/engine/geometry/GeoObject.h"

class VeskCOMDatabase;

/// Finds the features of the "layer", ours or a plug-in's, that meet the "filter": a shape, or another feature. It
/// needs both, and the view's map window.
class VeskCOMQuerySpartial final : public VeskCOMQueryBase {
public:
    explicit VeskCOMQuerySpartial(VeskCOMDatabase& database) : VeskCOMQueryBase(database, QueryType::kSpatial) {}

private:
    void AcceptCriterion(std::wstring_view name, const VARIANT& value) override;
    void FindRows(VeskCOMDatabase& database) override;
    jqMap::GeoObject GeometryOf(IUnknown* filter) const;

    ComPtr<VeskCore::ILayer> m_layer;
    jqMap::GeoObject m_filter;
};
