#include "map/view/tools/JQToolShiftBase.h"

#include "map/engine/device/JQResourceManager.h"
#include "map/view/IJQMapView.h"
#include "map/view/Scoped.h"
#include "map/view/ViewGeometry.h"
#include "map/view/tools/CaptureLoop.h"
#include "map/view/tools/MapDrag.h"
#include "map/view/tools/ToolResources.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Input.h"

namespace jqMap {

JQToolShiftBase::JQToolShiftBase(IJQMapView& view, int number, WORD cursor, POINT step)
    : JQToolBase(view, number, cursor), m_step(step), m_dragCursor(view.GetResourceManager().GetCursor(kCursorPan)) {}

bool JQToolShiftBase::OnLButtonDown(POINT point, UINT) {
    if (GetCapture())
        return false;
    SetCapture(GetView().GetWindow());
    m_pressed = true;
    m_pressPoint = point;
    return true;
}

void JQToolShiftBase::EndPress() {
    m_pressed = false;
    if (GetCapture() == GetView().GetWindow())
        ReleaseCapture();
}

bool JQToolShiftBase::OnLButtonUp(POINT point, UINT) {
    if (!m_pressed)
        return true;
    EndPress();
    if (IsWithinAClick(m_pressPoint, point))
        OnClick(m_pressPoint);
    return true;
}

bool JQToolShiftBase::OnMouseMove(POINT point, UINT keys) {
    // The release may have gone to a graphic, or to another tool that was chosen meanwhile.
    if (m_pressed && !IsButtonHeld(keys))
        EndPress();
    if (!m_pressed || IsWithinAClick(m_pressPoint, point))
        return true;
    EndPress();
    {
        const ScopedFlag dragging(m_dragging);
        OnSetCursor(HTCLIENT, 0);
        Drag(m_pressPoint, point);
    }
    OnSetCursor(HTCLIENT, 0);
    return true;
}

bool JQToolShiftBase::OnSetCursor(UINT hitTest, UINT mouseMessage) {
    if (!m_dragging || !m_dragCursor)
        return JQToolBase::OnSetCursor(hitTest, mouseMessage);
    SetCursor(m_dragCursor->GetHandle());
    return true;
}

bool JQToolShiftBase::Drag(POINT from, POINT to) {
    return DragMap(GetView(), from, to, IsFreePan() ? std::nullopt : std::optional(m_step));
}

} // namespace jqMap
