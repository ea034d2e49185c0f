#include "map/view/JQMapViewImpl.h"

#include "map/view/IJQGraphic.h"
#include "map/view/ViewGeometry.h"
#include "map/view/tools/JQToolShiftBase.h"
#include "platform/windows/Input.h"
#include "platform/windows/WindowPlane.h"
#include "platform/windows/Windows.h"

namespace jqMap {
namespace {

/// 0 away from the border.
int EdgeToolAt(const RECT& window, POINT point) {
    constexpr int kCorner = 12, kBorder = 8;
    const int left = 0, top = 0, right = window.right - kCorner, bottom = window.bottom - kCorner;
    const std::pair<POINT, int> corners[] = {{{left, top}, kToolPanLeftTop},
                                             {{right, top}, kToolPanRightTop},
                                             {{right, bottom}, kToolPanRightBottom},
                                             {{left, bottom}, kToolPanLeftBottom}};
    for (const auto& [at, tool] : corners)
        if (const RECT square{at.x, at.y, at.x + kCorner, at.y + kCorner}; PtInRect(&square, point))
            return tool;
    if (point.x > window.right - kBorder)
        return kToolPanRight;
    if (point.x < kBorder)
        return kToolPanLeft;
    if (point.y < kBorder)
        return kToolPanTop;
    return point.y > window.bottom - kBorder ? kToolPanBottom : 0;
}

bool DescribePlane(const IJQMapView& view, WindowPlane& plane) {
    const auto* transform = TransformOf(view);
    if (!transform)
        return false;
    plane.place = MapToDevice(*transform, {plane.point.x, plane.point.y});
    plane.scale = transform->GetScale();
    return true;
}

} // namespace

bool JQMapViewImpl::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_GETPLANE)
        return DescribePlane(*this, *reinterpret_cast<WindowPlane*>(lParam));
    if (message == WM_TIMER && wParam == kRestTimer) {
        OnRest();
        return true;
    }
    if (message == WM_CAPTURECHANGED)
        m_pressedTool = 0;
    if (m_captureElement && OfferToCaptureElement(message, wParam, lParam))
        return true;
    if (message == WM_RBUTTONUP)
        m_rightPressed.reset();
    if (OfferToElements(message, wParam, lParam))
        return true;

    switch (message) {
    case WM_KEYDOWN:
    case WM_KEYUP: return OnKey(message == WM_KEYDOWN, wParam, lParam);
    case WM_MOUSEMOVE: return OnMouseMove(PointFromLParam(lParam), wParam);
    case WM_MOUSEWHEEL: return OnMouseWheel(GET_WHEEL_DELTA_WPARAM(wParam), PointFromLParam(lParam));
    case kWheelStepMessage: OnWheelStep(); return true;
    case WM_RBUTTONUP: ShowToolCursor(kToolPan); return false;
    case WM_LBUTTONDOWN:
        if (GetCapture() != GetWindow() && CheckEdges(PointFromLParam(lParam)))
            ShowToolCursor(0);
        break;
    }
    return OfferToTool(message, wParam, lParam);
}

bool JQMapViewImpl::OfferToCaptureElement(UINT message, WPARAM wParam, LPARAM lParam) {
    const bool handled = m_captureElement->ProcessMessage(message, wParam, lParam);
    if (message == WM_CAPTURECHANGED)
        m_captureElement = nullptr;
    return handled || message == WM_CAPTURECHANGED || (message >= WM_MOUSEMOVE && message <= WM_MOUSEWHEEL);
}

bool JQMapViewImpl::OfferToElements(UINT message, WPARAM wParam, LPARAM lParam) {
    const auto takes = [&](IActiveElement& element) {
        return &element != m_captureElement && element.ProcessMessage(message, wParam, lParam);
    };
    bool isTaken = false;
    // What lies below may still be lit up.
    const auto isDone = [&] { return isTaken && message != WM_MOUSEMOVE; };
    // By index: an element may add another.
    for (std::size_t index = 0; index < m_guiElements.size() && !isTaken; ++index)
        isTaken = takes(*m_guiElements[index]);
    if (isDone())
        return true;
    m_graphics.Purge();
    m_graphics.AskFromTop([&](IJQGraphic& graphic) {
        if (!isTaken && !LeavesToTool(graphic, message))
            isTaken = takes(graphic);
        else if (graphic.LeavesMouseToTools())
            graphic.ProcessMessage(WM_MOUSELEAVE, 0, 0);
        return isDone();
    });
    return isTaken;
}

bool JQMapViewImpl::IsToolArmed() const {
    const int number = m_edgeTool != 0 ? m_currentTool : ResolveToolNumber();
    return number != m_defaultTool && number != kToolIdentify && number != kToolPan;
}

bool JQMapViewImpl::LeavesToTool(IJQGraphic& graphic, UINT message) const {
    const bool isOfMouse = (message >= WM_MOUSEFIRST && message <= WM_MOUSELAST) || message == WM_SETCURSOR;
    return isOfMouse && &graphic != m_captureElement && graphic.LeavesMouseToTools() && IsToolArmed();
}

bool JQMapViewImpl::OfferToTool(UINT message, WPARAM wParam, LPARAM lParam) {
    IJQTool* tool = GetTool(0);
    if (!tool)
        return false;
    const POINT point = PointFromLParam(lParam);
    switch (message) {
    case WM_SETCURSOR: return LOWORD(lParam) == HTCLIENT && tool->OnSetCursor(HTCLIENT, HIWORD(lParam));
    case WM_LBUTTONDOWN:
    case WM_MBUTTONDOWN: return OnButtonDown(*tool, message == WM_LBUTTONDOWN, point, wParam);
    case WM_LBUTTONUP: return tool->OnLButtonUp(point, wParam);
    case WM_LBUTTONDBLCLK: return tool->OnLButtonDblClk(point, wParam);
    case WM_MBUTTONUP: return tool->OnMButtonUp(point, wParam);
    case WM_RBUTTONDOWN: return OnRButtonDown(*tool, point, wParam);
    default: return false;
    }
}

bool JQMapViewImpl::OnKey(bool down, UINT key, LPARAM lParam) {
    // A tool leaves at this key, or drops its last step.
    if (down && key == VK_ESCAPE && !IsToolArmed())
        CloseCallouts();
    if (down && OnNavigationKey(key))
        return true;
    if (const RECT client = GetClientArea();
        (key == VK_SHIFT || key == VK_CONTROL) && PtInRect(&client, PointerIn(*this)))
        ShowToolCursor(0);
    // Only now: a plug-in's tool may leave while it is asked for its cursor.
    IJQTool* tool = GetTool(0);
    if (!tool)
        return false;
    return down ? tool->OnKeyDown(key, LOWORD(lParam), HIWORD(lParam))
                : tool->OnKeyUp(key, LOWORD(lParam), HIWORD(lParam));
}

bool JQMapViewImpl::OnMouseMove(POINT point, UINT keys) {
    // The release may have happened outside the window.
    if (!(keys & MK_RBUTTON))
        m_rightPressed.reset();
    if (m_rightPressed && point != *m_rightPressed)
        return DragWithRightButton(*std::exchange(m_rightPressed, std::nullopt), point, keys);
    if (!GetTool(0))
        return false;
    if (CheckEdges(point))
        ShowToolCursor(0);
    IJQTool* tool = GetTool(0);
    return tool && tool->OnMouseMove(point, keys);
}

bool JQMapViewImpl::OnButtonDown(IJQTool& tool, bool left, POINT point, UINT keys) {
    const int number = tool.GetId();
    const bool wasFree = !GetCapture();
    const bool handled = left ? tool.OnLButtonDown(point, keys) : tool.OnMButtonDown(point, keys);
    if (wasFree && GetCapture() && !m_captureElement)
        m_pressedTool = number;
    return handled;
}

bool JQMapViewImpl::OnRButtonDown(IJQTool& tool, POINT point, UINT keys) {
    const bool handled = tool.OnRButtonDown(point, keys);
    m_rightPressed = point;
    if (!handled)
        ShowToolCursor(kToolPan);
    return handled;
}

bool JQMapViewImpl::DragWithRightButton(POINT from, POINT to, UINT keys) {
    IJQTool* tool = GetTool(kToolPan);
    if (!tool)
        return false;
    ShowToolCursor(kToolPan);
    auto* pan = dynamic_cast<JQToolShiftBase*>(tool);
    const bool dragged = pan ? pan->Drag(from, to) : tool->OnLButtonDown(to, keys);
    ShowToolCursor(0);
    return dragged;
}

void JQMapViewImpl::ShowToolCursor(int number) {
    if (IJQTool* tool = GetTool(number))
        tool->OnSetCursor(HTCLIENT, 0);
}

bool JQMapViewImpl::CheckEdges(POINT point) {
    if (!HasDevices())
        return false;
    const int edgeTool = EdgeToolAt(GetDeviceRect(), point);
    if (GetCapture() == GetWindow() && (m_edgeTool == 0 || edgeTool == 0))
        return false;
    if (edgeTool != 0 && !GetTool(edgeTool))
        return false;
    return std::exchange(m_edgeTool, edgeTool) != edgeTool;
}

} // namespace jqMap
