#include "api/map/tools/MapToolWrapper.h"

#include "api/util/AskOrNothing.h"
#include "api/util/MapDevice.h"
#include "map/engine/device/IJQDevice.h"
#include "platform/windows/Cursors.h"

using namespace VeskCore;

MapToolWrapper::MapToolWrapper(jqMap::IJQMapView& view, ComPtr<ITool> tool)
    : JQToolShiftBase(view, jqMap::kUnnumberedTool), m_tool(std::move(tool)), m_tag(Ask(m_tool, &IToolBase::get_Tag)) {}

/// An event that has made the plug-in remove its tool is handled, whatever it answers.
template <class Method, class... Arguments>
bool MapToolWrapper::IsHandled(Method method, Arguments... arguments) const {
    const auto alive = KeepAlive();
    return AskOrNothing(m_tool, method, arguments...) || IsRetired();
}

bool MapToolWrapper::OnActivate(bool active) {
    // A tool that answers its deactivation by choosing another, or by leaving, is not told again.
    if (!std::exchange(m_active, active) && !active)
        return true;
    return IsHandled(&ITool::Activate, ToVariantBool(active));
}

bool MapToolWrapper::OnKeyDown(UINT key, UINT, UINT flags) {
    return IsHandled(&ITool::OnKeyDown, key, flags);
}

bool MapToolWrapper::OnKeyUp(UINT key, UINT, UINT flags) {
    return IsHandled(&ITool::OnKeyUp, key, flags);
}

bool MapToolWrapper::OnRButtonDown(POINT point, UINT keys) {
    return IsHandled(&ITool::OnMouseDown, MouseButtonRight, keys, point.x, point.y);
}

bool MapToolWrapper::OnLButtonDown(POINT point, UINT keys) {
    return IsHandled(&ITool::OnMouseDown, MouseButtonLeft, keys, point.x, point.y) ||
           JQToolShiftBase::OnLButtonDown(point, keys);
}

bool MapToolWrapper::OnLButtonDblClk(POINT point, UINT keys) {
    return IsHandled(&ITool::OnMouseDblClk, MouseButtonLeft, keys, point.x, point.y);
}

bool MapToolWrapper::OnLButtonUp(POINT point, UINT keys) {
    const auto alive = KeepAlive();
    return (!IsPressed() && IsHandled(&ITool::OnMouseUp, MouseButtonLeft, keys, point.x, point.y)) ||
           JQToolShiftBase::OnLButtonUp(point, keys);
}

bool MapToolWrapper::OnMouseMove(POINT point, UINT keys) {
    const auto alive = KeepAlive();
    return (!IsPressed() && IsHandled(&ITool::OnMouseMove, keys, point.x, point.y)) ||
           JQToolShiftBase::OnMouseMove(point, keys);
}

bool MapToolWrapper::OnSetCursor(UINT hitTest, UINT mouseMessage) {
    const auto alive = KeepAlive();
    const HCURSOR cursor = IsPressed() || IsDragging() ? nullptr : AskOrNothing(m_tool, &ITool::get_Cursor);
    if (!cursor)
        return JQToolShiftBase::OnSetCursor(hitTest, mouseMessage);

    SetCursor(cursor);
    return true;
}

void MapToolWrapper::OnClick(POINT point) {
    m_tool->OnClick(point.x, point.y);
}

void MapToolWrapper::Draw(jqMap::IJQDevice& device) {
    const auto alive = KeepAlive();
    m_tool->OnDraw(VeskUtil::LentMapDevice(device, DeviceTypeWindow).Get());
}
