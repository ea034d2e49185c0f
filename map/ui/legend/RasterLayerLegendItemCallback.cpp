#include "map/ui/legend/RasterLayerLegendItemCallback.h"

#include "api/idl/Commands.h"
#include "api/map/MapCOMObject.h"
#include "api/util/ApiCall.h"
#include "map/engine/project/IJQMapLayer.h"
#include "map/ui/MapView.h"
#include "map/ui/legend/LayerVisibility.h"
#include "map/ui/legend/LegendSource.h"
#include "map/ui/legend/MapInfoLayerDataTree.h"

using VeskCore::IControlAppearance;

RasterLayerLegendItemCallback::RasterLayerLegendItemCallback(MapView& map, jqMap::IJQMapLayer& layer)
    : m_map(map), m_layer(layer), m_legend(map.GetLegend()) {
    const auto object = map.GetMapCOMObject().GetLayerObject(&layer).As<IControlAppearance>();
    m_tag = Ask(object, &IControlAppearance::get_Tag);
    m_id = LegendIdOf(object);

    layer.SetVisible(ReadLayerVisibleState(m_tag), true);
    m_legend.AddNode(m_legend.GetRoot(), object.Get(), this, true);
}

RasterLayerLegendItemCallback::~RasterLayerLegendItemCallback() {
    m_legend.RemoveNode(m_legend.GetItemById(m_id));
}

bool RasterLayerLegendItemCallback::IsItemVisible(LegendId id) {
    return id == m_id && m_layer.IsVisible(false) != jqMap::IJQMapLayer::kHidden;
}

void RasterLayerLegendItemCallback::SetItemVisible(LegendId id, bool visible) {
    if (id != m_id || visible == IsItemVisible(id))
        return;
    m_layer.SetVisible(visible, true);
    m_map.RefreshMap();
    WriteLayerVisibleState(m_tag, visible);
}
