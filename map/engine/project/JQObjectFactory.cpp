#include "map/engine/project/JQObjectFactory.h"

#include "map/engine/project/JQFeatureLayerImpl.h"
#include "map/engine/project/ProjectSchema.h"
#include "map/engine/project/RasterLayer.h"
#include "map/engine/project/TableInfo.h"

#include <strings.h>

namespace jqMap {
namespace {

bool Is(const std::string& element, const char* name) {
    return strcasecmp(element.c_str(), name) == 0;
}

} // namespace

std::unique_ptr<IJQObject> JQObjectFactorySimple::CreateObject(const std::string& element, IJQMapProject& project) {
    return CreateBaseObject(element, project);
}

std::unique_ptr<IJQObject> JQObjectFactorySimple::CreateBaseObject(const std::string& element, IJQMapProject& project) {
    if (Is(element, ProjectSchema::kLayer))
        return std::make_unique<JQFeatureLayerImpl>(project);
    if (Is(element, ProjectSchema::kTable))
        return std::make_unique<TableInfo>(project);
    if (Is(element, ProjectSchema::kField))
        return std::make_unique<FieldsInfo>();
    return nullptr;
}

std::unique_ptr<IJQObject> JQObjectFactory::CreateObject(const std::string& element, IJQMapProject& project) {
    if (Is(element, ProjectSchema::kLogoLayer))
        return m_view ? m_view->CreateLogoLayer(project) : nullptr;
    if (Is(element, ProjectSchema::kRasterLayer))
        return std::make_unique<RasterLayer>(project);
    return CreateBaseObject(element, project);
}

} // namespace jqMap
