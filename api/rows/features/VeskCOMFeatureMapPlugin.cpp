#include "api/rows/features/VeskCOMFeatureMapPlugin.h"

#include "api/map/JQWrpPluginLayer.h"
#include "api/rows/RowTypes.h"
#include "api/rows/VeskCOMDatabase.h"
#include "city/City.h"
#include "map/engine/geometry/RepresentativePoint.h"
#include "map/engine/project/JQMapProjectImpl.h"

VeskCOMFeatureMapPlugin::VeskCOMFeatureMapPlugin(VeskCOMDatabase& database, std::uint32_t objectId, int layerId)
    : VeskCOMFeature(database, std::wstring(RowType::kMapPluginPrefix) + std::to_wstring(layerId), objectId, layerId),
      m_pluginLayerId(layerId) {}

JQWrpPluginLayer& VeskCOMFeatureMapPlugin::RequireLayer() const {
    auto* layer =
        dynamic_cast<JQWrpPluginLayer*>(GetDatabase().GetCity().GetMapProject().GetLayerById(m_pluginLayerId));
    if (!layer)
        throw std::runtime_error("layer is absent");
    return *layer;
}

bool VeskCOMFeatureMapPlugin::LoadValue(const std::wstring& name) {
    if (name != L"plugin_text")
        return false;
    SetValue(name, RequireLayer().GetShapeInfo(GetIndex()));
    return true;
}

std::optional<jqMap::tagGeoPoint> VeskCOMFeatureMapPlugin::ComputeCenterPoint(const jqMap::GeoObject* object) {
    return object ? std::optional(jqMap::ObjectRepresentativePoint(*object)) : std::nullopt;
}
