#include "api/rows/queries/VeskCOMQuerySpartial.h"

#include "api/map/JQWrpPluginLayer.h"
#include "api/map/MapCOMObject.h"
#include "api/map/ShapeCOMObject.h"
#include "api/rows/Features.h"
#include "api/rows/VeskCOMDatabase.h"
#include "api/util/ApiCall.h"
#include "city/City.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/MapView.h"

using namespace jqMap;

namespace {

/// The filter is a copy, since a plug-in may change the query from inside its cursor.
std::vector<std::uint32_t> FindObjectsMeeting(IJQMapLayer& layer, const GeoObject filter) {
    if (const auto* pluginLayer = dynamic_cast<JQWrpPluginLayer*>(&layer))
        return pluginLayer->FindShapesMeeting(filter);

    std::vector<std::uint32_t> found;
    layer.QueryObjects({filter.x1, filter.y1, filter.x2, filter.y2}, [&](const GeoObject& object) {
        if (object.Intersects(filter))
            found.push_back(object.GetObjectId());
    });
    return found;
}

} // namespace

void VeskCOMQuerySpartial::AcceptCriterion(std::wstring_view name, const VARIANT& value) {
    if (name == L"filter")
        m_filter = GeometryOf(value.punkVal);
    else if (auto layer = QueryAs<VeskCore::ILayer>(value.punkVal))
        m_layer = std::move(layer);
}

GeoObject VeskCOMQuerySpartial::GeometryOf(IUnknown* filter) const {
    if (const auto shape = QueryAs<Private::IShapeFillInternal>(filter))
        return shape->GetGeometry();

    const auto feature = QueryAs<IVeskCOMFeatureInternal>(filter);
    const auto object =
        feature ? GetDatabase().GetCity().GetMapProject().GetObject(feature->GetLayerId(), feature->GetObjectId())
                : nullptr;
    RequireArgument(object != nullptr);
    return *object;
}

void VeskCOMQuerySpartial::FindRows(VeskCOMDatabase& database) {
    if (!m_layer || m_filter.IsEmpty())
        RefuseCall(E_FAIL);
    IJQMapLayer* layer = database.GetMapView().GetMapCOMObject().FindMapLayer(m_layer.Get());
    if (!layer)
        return;

    // Making a feature may ask a plug-in's layer for its shape, which must not happen inside its cursor.
    const int layerId = layer->GetId();
    for (const std::uint32_t id : FindObjectsMeeting(*layer, m_filter)) {
        if (const auto feature = CreateMapFeature(database, layerId, id))
            AddResult(feature.As<VeskCore::IDataRow>());
    }
}
