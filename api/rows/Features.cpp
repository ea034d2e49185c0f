#include "api/rows/Features.h"

#include "api/map/JQWrpPluginLayer.h"
#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/features/VeskCOMFeatureMapPlugin.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "map/engine/project/JQMapProjectImpl.h"

using namespace VeskCore;

ComPtr<IFeature> CreateMapFeature(BaseViewThreadContext& context, int layerId, std::uint32_t objectId) try {
    const jqMap::IJQMapLayer* layer = context.GetCity().GetMapProject().GetLayerById(layerId);
    if (dynamic_cast<const JQWrpPluginLayer*>(layer))
        return MakeObject<VeskCOMFeatureMapPlugin>(context, objectId, layerId).As<IFeature>();

    const ComPtr<ITable> table = layer ? context.GetCOMDatabase().GetLayerTable(layer->GetCode()) : nullptr;
    ComPtr<IDataRow> row;
    if (table)
        table->GetRecord(static_cast<LONG>(objectId), row.Receive());
    return row.As<IFeature>();
} catch (const std::exception&) {
    return nullptr;
}
