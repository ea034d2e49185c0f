#include "map/view/tools/ToolCircleGraphic.h"

#include "map/view/AggCanvas.h"
#include "map/view/ViewGeometry.h"
#include "map/view/tools/CaptureLoop.h"
#include "map/view/tools/JQToolBase.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Input.h"

namespace jqMap {
namespace {

constexpr double kLeastRadius = 0.001;
constexpr int kHandleSize = 4; ///< half a handle's side
constexpr int kDeadZone = 10;  ///< a handle of the rim comes no nearer to the centre

constexpr wchar_t kMoveTip[] = L"Переместите, чтобы сдвинуть окружность поиска";
constexpr wchar_t kResizeTip[] = L"Переместите, чтобы изменить окружность поиска";

struct Look {
    AggCanvas::Colour fill, line;
    double lineWidth;
};

constexpr Look kDiscLook{{255, 102, 0, 60}, {153, 51, 0, 205}, 0.5};
constexpr Look kHandleLook{{0, 255, 0}, {0, 0, 0}, 0.8};
constexpr double kHandleGamma = 1.8;

void DrawShape(AggCanvas& canvas, const AggCanvas::Path& shape, const Look& look) {
    canvas.Fill(shape, look.fill);
    canvas.Outline(shape, look.lineWidth, look.line);
}

RECT HandleSquare(POINT centre, POINT direction, int radius) {
    const int x = centre.x + direction.x * radius, y = centre.y + direction.y * radius;
    return Grown({x, y, x, y}, kHandleSize);
}

} // namespace

bool ToolCircleGraphic::IsEditable() const {
    return m_radius >= kLeastRadius && !m_growing;
}

void ToolCircleGraphic::Clear() {
    EndHandleDrag();
    m_growing = false;
    m_radius = 0;
    m_tool.GetView().Invalidate();
    NotifyRadius();
}

void ToolCircleGraphic::NotifyRadius() const {
    m_tool.NotifyMeasurement(m_radius, 0);
}

ToolCircleGraphic::Hit ToolCircleGraphic::HitTest(POINT point) const {
    constexpr std::pair<Handle, POINT> kHandles[] = {{Handle::Centre, {0, 0}},
                                                     {Handle::Right, {1, 0}},
                                                     {Handle::Left, {-1, 0}},
                                                     {Handle::Bottom, {0, 1}},
                                                     {Handle::Top, {0, -1}}};
    const auto* transform = TransformOf(m_tool.GetView());
    if (!transform || !IsEditable())
        return {};
    const POINT centre = MapToDevice(*transform, m_centre);
    const auto radius = static_cast<int>(transform->MapLengthToDevice(m_radius));
    for (const auto& [handle, direction] : kHandles) {
        const RECT square = HandleSquare(centre, direction, radius);
        if (m_dragged == Handle::None ? PtInRect(&square, point) : handle == m_dragged)
            return {handle, square};
    }
    return {};
}

bool ToolCircleGraphic::ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_LBUTTONDOWN: return StartHandleDrag(PointFromLParam(lParam));
    case WM_LBUTTONDBLCLK:
        // While the tool itself is in use, a double click clears the circle.
        return m_tool.GetView().GetCurrentToolId() != m_tool.GetId() && StartHandleDrag(PointFromLParam(lParam));
    case WM_LBUTTONUP: return EndHandleDrag();
    case WM_MOUSEMOVE: return IsEditable() && OnMouseMove(PointFromLParam(lParam), wParam);
    case WM_SETCURSOR: return OnSetCursor();
    case WM_CAPTURECHANGED: m_dragged = Handle::None; return false;
    default: return false;
    }
}

bool ToolCircleGraphic::StartHandleDrag(POINT point) {
    const Handle handle = HitTest(point).handle;
    if (handle == Handle::None)
        return false;
    SetCapture(m_tool.GetView().GetWindow());
    m_dragged = handle;
    return true;
}

bool ToolCircleGraphic::EndHandleDrag() {
    if (std::exchange(m_dragged, Handle::None) == Handle::None)
        return false;
    ReleaseCapture();
    m_tool.GetView().Invalidate();
    return true;
}

void ToolCircleGraphic::OnClick(POINT point) {
    const auto* transform = TransformOf(m_tool.GetView());
    if (m_growing) {
        m_growing = false;
    } else if (m_radius == 0 && transform) {
        m_centre = DeviceToMap(*transform, point);
        m_growing = true;
    }
    NotifyRadius();
    m_tool.GetView().Invalidate();
}

bool ToolCircleGraphic::OnMouseMove(POINT point, UINT keys) {
    // The release may have gone to something that lies over the circle.
    if (!IsButtonHeld(keys))
        EndHandleDrag();
    const auto* transform = TransformOf(m_tool.GetView());
    if (!transform || (m_dragged == Handle::None && !m_growing) || IsInDeadZone(point))
        return false;
    const RECT before = GetArea();
    if (const tagGeoPoint pointer = DeviceToMap(*transform, point); m_dragged == Handle::Centre)
        m_centre = pointer;
    else
        m_radius = PointDistance(pointer, m_centre);
    const RECT changed = Joined(before, GetArea());
    m_tool.GetView().InvalidateArea(&changed, true);
    NotifyRadius();
    return true;
}

bool ToolCircleGraphic::IsInDeadZone(POINT point) const {
    const POINT centre = MapToDevice(*TransformOf(m_tool.GetView()), m_centre);
    switch (m_dragged) {
    case Handle::Left: return point.x >= centre.x - kDeadZone;
    case Handle::Right: return point.x <= centre.x + kDeadZone;
    case Handle::Top: return point.y >= centre.y - kDeadZone;
    case Handle::Bottom: return point.y <= centre.y + kDeadZone;
    default: return false;
    }
}

RECT ToolCircleGraphic::GetArea() const {
    const auto& transform = *TransformOf(m_tool.GetView());
    const POINT centre = MapToDevice(transform, m_centre);
    const auto radius = static_cast<int>(std::ceil(transform.MapLengthToDevice(m_radius)));
    return Grown({centre.x, centre.y, centre.x, centre.y}, radius + kHandleSize + 2);
}

bool ToolCircleGraphic::OnSetCursor() const {
    const Handle handle = HitTest(PointerIn(m_tool.GetView())).handle;
    if (handle == Handle::None)
        return false;
    const bool sideways = handle == Handle::Left || handle == Handle::Right;
    SetCursor(LoadCursorW(nullptr, handle == Handle::Centre ? IDC_SIZEALL : sideways ? IDC_SIZEWE : IDC_SIZENS));
    return true;
}

void ToolCircleGraphic::OnEscape() {
    if (m_dragged != Handle::None)
        return;
    if (m_growing)
        return Clear();
    if (!IsEditable())
        return m_tool.GetView().SelectDefaultTool();
    m_growing = true;
    m_tool.GetView().Invalidate();
}

bool ToolCircleGraphic::GetToolTip(POINT point, ToolTipInfo& tip) {
    const auto [handle, square] = HitTest(point);
    if (handle == Handle::None)
        return false;
    tip = {L"", handle == Handle::Centre ? kMoveTip : kResizeTip, nullptr, square};
    return true;
}

void ToolCircleGraphic::Draw(IJQDevice& device) {
    const auto* transform = device.GetTransform();
    if (m_radius == 0 || !transform)
        return;
    const POINT centre = MapToDevice(*transform, m_centre);
    const AggCanvas::Point middle{double(centre.x), double(centre.y)};
    const auto radius = static_cast<int>(transform->MapLengthToDevice(m_radius) + 0.5);
    AggCanvas canvas(device);
    DrawShape(canvas, AggCanvas::Circle(middle, radius), kDiscLook);
    canvas.SetGamma(kHandleGamma);
    DrawShape(canvas, AggCanvas::Circle(middle, kHandleSize), kHandleLook);
    for (const POINT direction : {POINT{1, 0}, {-1, 0}, {0, 1}, {0, -1}})
        DrawShape(canvas, AggCanvas::Box(HandleSquare(centre, direction, radius)), kHandleLook);
}

} // namespace jqMap
