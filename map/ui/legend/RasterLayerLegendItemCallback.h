#pragma once

#include "map/ui/legend/ILegendItem.h"

class MapInfoLayerDataTree;
class MapView;

namespace jqMap {
class IJQMapLayer;
}

/// Lists a layer of markers in the legend for as long as it lives, and remembers for the next start whether the user
/// has switched it off.
class RasterLayerLegendItemCallback final : public ILegendItemCallback {
public:
    /// Gives the layer the state that was remembered. Map, layer and the context's legend must outlive the object.
    RasterLayerLegendItemCallback(MapView& map, jqMap::IJQMapLayer& layer);
    RasterLayerLegendItemCallback(const RasterLayerLegendItemCallback&) = delete;
    RasterLayerLegendItemCallback& operator=(const RasterLayerLegendItemCallback&) = delete;
    ~RasterLayerLegendItemCallback();

    void SetItemVisible(LegendId id, bool visible) override;
    bool IsItemVisible(LegendId id) override;

private:
    MapView& m_map;
    jqMap::IJQMapLayer& m_layer;
    MapInfoLayerDataTree& m_legend;
    std::wstring m_tag;
    LegendId m_id = 0;
};
