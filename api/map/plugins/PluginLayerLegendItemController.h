#pragma once

#include "map/ui/legend/ILegendItem.h"

class JQWrpPluginLayer;
class MapInfoLayerDataTree;
class MapView;

/// Lists a plug-in's layer in the legend for as long as it lives.
class PluginLayerLegendItemController final : public ILegendItemCallback {
public:
    /// Throws "Cannot create legend item for block". Map, layer and the context's legend must outlive the object.
    PluginLayerLegendItemController(MapView& map, JQWrpPluginLayer& layer);
    PluginLayerLegendItemController(const PluginLayerLegendItemController&) = delete;
    PluginLayerLegendItemController& operator=(const PluginLayerLegendItemController&) = delete;
    ~PluginLayerLegendItemController();

    void SetItemVisible(LegendId id, bool visible) override;
    bool IsItemVisible(LegendId id) override;

private:
    MapView& m_map;
    JQWrpPluginLayer& m_layer;
    MapInfoLayerDataTree& m_legend;
    LegendItemPtr m_item;
};
