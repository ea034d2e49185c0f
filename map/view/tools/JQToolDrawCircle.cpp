#include "map/view/tools/JQToolDrawCircle.h"

#include "map/view/IJQMapView.h"
#include "map/view/tools/ToolResources.h"
#include "platform/windows/Input.h"

namespace jqMap {

JQToolDrawCircle::JQToolDrawCircle(IJQMapView& view) : JQToolShiftBase(view, kToolCircle, kCursorCross) {
    view.AddGraphic(&m_circle);
    view.AddGraphic(&m_title);
}

JQToolDrawCircle::~JQToolDrawCircle() {
    m_circle.EndHandleDrag();
    GetView().RemoveGraphic(&m_title);
    GetView().RemoveGraphic(&m_circle);
}

bool JQToolDrawCircle::OnActivate(bool active) {
    NotifyActivation(active);
    if (active)
        m_circle.NotifyRadius();
    m_circle.m_growing = false;
    GetView().Invalidate();
    return true;
}

bool JQToolDrawCircle::Reset() {
    m_circle.Clear();
    return true;
}

bool JQToolDrawCircle::OnKeyDown(UINT key, UINT, UINT) {
    if (key == VK_ESCAPE)
        m_circle.OnEscape();
    return false;
}

bool JQToolDrawCircle::OnLButtonDown(POINT point, UINT keys) {
    return m_circle.StartHandleDrag(point) || JQToolShiftBase::OnLButtonDown(point, keys);
}

bool JQToolDrawCircle::OnLButtonUp(POINT point, UINT keys) {
    return m_circle.EndHandleDrag() || JQToolShiftBase::OnLButtonUp(point, keys);
}

bool JQToolDrawCircle::OnMouseMove(POINT point, UINT keys) {
    return (!IsPressed() && m_circle.OnMouseMove(point, keys)) || JQToolShiftBase::OnMouseMove(point, keys);
}

bool JQToolDrawCircle::OnSetCursor(UINT hitTest, UINT mouseMessage) {
    return m_circle.OnSetCursor() || JQToolShiftBase::OnSetCursor(hitTest, mouseMessage);
}

} // namespace jqMap
