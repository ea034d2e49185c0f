#include "map/view/tools/JQToolZoom.h"

#include "map/view/Scoped.h"
#include "map/view/ViewGeometry.h"
#include "map/view/tools/FrameTracking.h"
#include "map/view/tools/ToolResources.h"
#include "platform/Rect.h"
#include "platform/windows/Input.h"

namespace jqMap {

JQToolZoom::JQToolZoom(IJQMapView& view, int number)
    : JQToolBase(view, number, number == kToolZoomIn ? kCursorZoomIn : kCursorZoomOut) {}

bool JQToolZoom::OnKeyDown(UINT key, UINT repeats, UINT flags) {
    if (key != VK_ESCAPE)
        return JQToolBase::OnKeyDown(key, repeats, flags);
    GetView().SelectDefaultTool();
    return true;
}

bool JQToolZoom::OnLButtonDown(POINT point, UINT) {
    IJQMapView& view = GetView();
    // The window may be closed while the frame is tracked.
    if (TransformOf(view) && Track(point) && TransformOf(view))
        view.SetExtent(view.ClampRect(GetTarget(point)), {.animate = false});
    else
        view.Invalidate();
    view.SelectDefaultTool();
    return true;
}

bool JQToolZoom::Track(POINT press) {
    const RECT window = DeviceRectOf(*TransformOf(GetView()));
    if (IsRectEmpty(&window))
        return false;
    const bool keepAspect = !GetView().GetProject()->GetParam(kParamFreeZoomRect);
    const ScopedFlag tracking(m_tracking);
    return TrackZoomRect(GetView(), press, m_frame, double(Width(window)) / Height(window), keepAspect, true);
}

GeoRect JQToolZoom::GetTarget(POINT press) const {
    constexpr int kWidestClick = 20;
    const IJQDeviceTransformation& transform = *TransformOf(GetView());
    const double scale = transform.GetScale();
    if (Width(m_frame) <= kWidestClick)
        return GetView().GetRectForScale(DeviceToMap(transform, press),
                                         ToCoordinate(ZoomsIn() ? scale / 2 : scale * 2));
    if (ZoomsIn())
        return DeviceRectToMap(transform, m_frame);
    return GetView().GetRectForScale(DeviceToMap(transform, CentreOf(m_frame)),
                                     ToCoordinate(scale * Width(DeviceRectOf(transform)) / Width(m_frame)));
}

void JQToolZoom::Draw(IJQDevice& device) {
    if (m_tracking)
        DrawRubberFrame(DeviceContextOf(device), m_frame);
}

} // namespace jqMap
