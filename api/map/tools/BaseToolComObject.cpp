#include "api/map/tools/BaseToolComObject.h"

#include "api/util/ApiCall.h"
#include "api/util/values/Geometry.h"
#include "map/view/IJQMapView.h"
#include "map/view/tools/JQToolDrawCircle.h"

using jqMap::IJQTool;
using jqMap::JQToolDrawCircle;

BaseToolComObject::BaseToolComObject(jqMap::IJQMapView& view, const IJQTool& tool)
    : m_number(tool.GetId()), m_drawsCircle(dynamic_cast<const JQToolDrawCircle*>(&tool) != nullptr) {
    Attach(&view);
}

IJQTool& BaseToolComObject::RequireTool() const {
    IJQTool* tool = GetContent().GetTool(m_number);
    if (!tool)
        RefuseCall(E_FAIL);
    return *tool;
}

const jqMap::ToolCircleGraphic& BaseToolComObject::RequireCircle() const {
    if (!m_drawsCircle)
        RefuseCall(E_NOINTERFACE);
    return dynamic_cast<JQToolDrawCircle&>(RequireTool()).GetGraphic();
}

HRESULT BaseToolComObject::get_Tag(BSTR* tag) {
    return ApiResult(tag, [&] { return RequireTool().GetName(); });
}

HRESULT BaseToolComObject::get_Radius(double* radius) {
    return ApiResult(radius, [&] { return RequireCircle().GetRadius(); });
}

HRESULT BaseToolComObject::get_CenterPoint(VeskCore::IMapPoint** point) {
    return ApiResult(point, [&] { return VeskUtil::MakeMapPoint(RequireCircle().GetCentre()); });
}

ComPtr<BaseToolComObject> CreateToolObject(jqMap::IJQMapView& view, const IJQTool& tool) {
    return MakeObject<BaseToolComObject>(view, tool);
}
