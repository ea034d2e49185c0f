#include "api/rows/Features.h"

#include "api/map/JQWrpPluginLayer.h"
#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/features/VeskCOMFeatureMapPlugin.h"
#include "city/City.h"
#include "map/engine/project/JQMapProjectImpl.h"

using namespace VeskCore;

ComPtr<IFeature> CreateMapFeature(VeskCOMDatabase& database, int layerId, std::uint32_t objectId) try {
    const jqMap::IJQMapLayer* layer = database.GetCity().GetMapProject().GetLayerById(layerId);
    if (dynamic_cast<const JQWrpPluginLayer*>(layer))
        return MakeObject<VeskCOMFeatureMapPlugin>(database, objectId, layerId).As<IFeature>();

    const ComPtr<ITable> table = layer ? database.GetLayerTable(layer->GetCode()) : nullptr;
    ComPtr<IDataRow> row;
    if (table)
        table->GetRecord(static_cast<LONG>(objectId), row.Receive());
    return row.As<IFeature>();
} catch (const std::exception&) {
    return nullptr;
}
