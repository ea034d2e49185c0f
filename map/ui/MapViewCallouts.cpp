#include "map/ui/MapView.h"

#include "api/rows/Features.h"
#include "api/util/ApiCall.h"
#include "api/util/values/Geometry.h"
#include "app/view/BaseViewThreadContext.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/callouts/MapCallouts.h"
#include "map/ui/layers/LayerKeys.h"

// The callouts of map objects.

using namespace VeskCore;

namespace {

/// Also by the id of a nested layer, which is what the map's objects carry.
ComPtr<IFeature> FeatureOf(const MapView& map, int layerId, std::uint32_t objectId) {
    jqMap::IJQMapLayer* layer = map.GetProject().GetLayerById(layerId);
    return layer ? CreateMapFeature(map.GetContext().GetCOMDatabase(), RepresentativeLayer(*layer).GetId(), objectId)
                 : nullptr;
}

} // namespace

ComPtr<ICallout> MapView::ShowCallout(IFeature* feature, IMapPoint* anchor, bool toggle) {
    return m_callouts->ShowFeatureCallout(feature, anchor, toggle);
}

ComPtr<ICallout> MapView::ShowObjectCalloutById(int layerId, std::uint32_t objectId) {
    const ComPtr<IFeature> feature = FeatureOf(*this, layerId, objectId);
    const ComPtr<IMapPoint> centre = feature ? Ask(feature, &IFeature::get_CenterPoint) : nullptr;
    return centre ? ShowCallout(feature.Get(), centre.Get(), false) : nullptr;
}

ComPtr<ICallout> MapView::ShowObjectCallout(std::string_view layerName, std::uint32_t objectId) {
    return ShowObjectCalloutById(GetLayerId(layerName), objectId);
}

ComPtr<ICallout> MapView::ShowObjectCalloutAt(jqMap::tagGeoPoint anchor, int layerId, std::uint32_t objectId,
                                              bool toggle) {
    return ShowCallout(FeatureOf(*this, layerId, objectId).Get(), VeskUtil::MakeMapPoint(anchor).Get(), toggle);
}

void MapView::RememberCalloutSize(ICallout* callout) {
    m_callouts->GetSizeKeeper().RememberCalloutSize(callout);
}

ComPtr<IMapInfoControllers> MapView::GetMapInfoControllers() const {
    return m_callouts ? m_callouts->GetControllers() : nullptr;
}
