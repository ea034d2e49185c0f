#include "api/map/plugins/PluginLayerLegendItemController.h"

#include "api/map/JQWrpPluginLayer.h"
#include "map/ui/MapView.h"
#include "map/ui/legend/MapInfoLayerDataTree.h"

PluginLayerLegendItemController::PluginLayerLegendItemController(MapView& map, JQWrpPluginLayer& layer)
    : m_map(map), m_layer(layer), m_legend(map.GetLegend()) {
    IgnoreFailure([&] { m_item = m_legend.AddNode(m_legend.GetRoot(), layer.GetPluginLayer().Get(), this, true); });
    if (!m_item)
        throw std::runtime_error("Cannot create legend item for block");
}

PluginLayerLegendItemController::~PluginLayerLegendItemController() {
    m_legend.RemoveNode(m_item);
}

void PluginLayerLegendItemController::SetItemVisible(LegendId id, bool visible) {
    if (id != m_item->GetId())
        return;
    // In this order, since the plug-in may answer by removing its layer, and this object with it.
    m_map.RefreshMap();
    m_layer.SetVisible(visible, true);
}

bool PluginLayerLegendItemController::IsItemVisible(LegendId) {
    return m_layer.IsVisible(true) != jqMap::IJQMapLayer::kHidden;
}
