#pragma once

#include "map/engine/project/JQBaseObjLayerImpl.h"

namespace jqMap {

/// A layer of pictures at points, which rise with the roofs while the buildings are drawn in pseudo-3D.
class MarkerLayer : public JQBaseObjLayerImpl {
public:
    /// The buildings' layer is looked up here: the project describes it first.
    explicit MarkerLayer(IJQMapProject& project);

    int GetSymbolCode(int) const override { return -1; }

protected:
    bool IsRaiseOn(IJQDevice& device) const;
    /// The layer that the object names; this one when the project has none of that id.
    IJQMapLayer& GetLayerOf(const GeoObject& object);

private:
    const IJQMapLayer* m_buildings;
};

} // namespace jqMap
