#include "map/engine/project/MarkerLayer.h"

#include "map/engine/project/IJQMapProject.h"
#include "map/engine/project/ProjectSchema.h"

namespace jqMap {

MarkerLayer::MarkerLayer(IJQMapProject& project)
    : JQBaseObjLayerImpl(project), m_buildings(project.GetLayerByName(ProjectSchema::kBuildingsLayer)) {}

bool MarkerLayer::IsRaiseOn(IJQDevice& device) const {
    return m_buildings && m_buildings->IsRaised(device);
}

IJQMapLayer& MarkerLayer::GetLayerOf(const GeoObject& object) {
    IJQMapLayer* layer = GetProject().GetLayerById(object.GetLayerCode());
    return layer ? *layer : *this;
}

} // namespace jqMap
