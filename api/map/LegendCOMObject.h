#pragma once

#include "api/idl/MapPlugins.h"
#include "api/util/Wrappers.h"

#include <vector>

class MapInfoLayerDataTree;

/// Puts a plug-in's own entries into a view's legend, passes the user's switching on to them, and remembers it.
class LegendCOMObject final : public WrapperCOMBase<MapInfoLayerDataTree, VeskCore::ILegend> {
public:
    LegendCOMObject();

    /// Takes its entries out of the tree, which must still be there.
    void Detach() override;

    HRESULT AddElement(VeskCore::ILegendItem* item) override;
    HRESULT RemoveElement(VeskCore::ILegendItem* item) override;

private:
    class Entry;

    ~LegendCOMObject() override;

    std::vector<std::shared_ptr<Entry>> m_entries;
};

ComPtr<LegendCOMObject> CreateLegendObject(MapInfoLayerDataTree& tree);
