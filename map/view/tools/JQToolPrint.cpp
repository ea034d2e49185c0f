#include "map/view/tools/JQToolPrint.h"

#include "map/view/Scoped.h"
#include "map/view/ViewGeometry.h"
#include "map/view/tools/FrameTracking.h"
#include "map/view/tools/ToolResources.h"
#include "platform/drawing/Drawing.h"
#include "platform/printing/PrinterContexts.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Windows.h"

namespace jqMap {
namespace {

constexpr int kLeastWidth = 10;

RECT CornerOf(const RECT& frame) {
    constexpr int kReach = 4;
    return {frame.right - kReach, frame.bottom - kReach, frame.right + kReach + 1, frame.bottom + kReach + 1};
}

} // namespace

JQToolPrint::JQToolPrint(IJQMapView& view) : JQToolBase(view, kToolPrint, kCursorCross) {}

bool JQToolPrint::OnActivate(bool active) {
    if (active)
        InitPageProportions();
    return JQToolBase::OnActivate(active);
}

bool JQToolPrint::Reset() {
    m_frameRect.SetEmpty();
    GetView().Invalidate();
    return true;
}

bool JQToolPrint::HasVerticalXAxis() const {
    return GetView().GetProject() && IsXAxisVertical(*GetView().GetProject());
}

SIZE JQToolPrint::GetPageSize() const {
    constexpr SIZE kA4{210, 297};
    const HDC printer = CreateICW(GetDefaultPrinterW(), nullptr);
    if (!printer)
        return kA4;
    const SIZE page{GetDeviceCaps(printer, HORZSIZE), GetDeviceCaps(printer, VERTSIZE)};
    DeleteDC(printer);
    return page.cx > 0 && page.cy > 0 ? page : kA4;
}

void JQToolPrint::InitPageProportions() {
    if (std::exchange(m_proportionsReady, true))
        return;
    const SIZE page = GetPageSize();
    const double width = m_frameSize.cx;
    m_frameSize.cy = ToCoordinate(HasVerticalXAxis() ? width * page.cx / page.cy : width * page.cy / page.cx);
}

double JQToolPrint::GetAspectRatio() const {
    if (m_fixedRatio != 0)
        return m_fixedRatio;
    if (m_frameSize.cx == 0 || m_frameSize.cy == 0)
        return 1;
    return HasVerticalXAxis() ? double(m_frameSize.cy) / m_frameSize.cx : double(m_frameSize.cx) / m_frameSize.cy;
}

void JQToolPrint::FitFrameRect(RECT& result, int left, int top, int width, int height) const {
    if (width == 0 && height == 0)
        return;
    if (width == 0 || (height != 0 && height >= width)) {
        width = ToCoordinate(GetAspectRatio() * height);
    } else {
        width = std::max(width, kLeastWidth);
        height = ToCoordinate(width / GetAspectRatio());
    }
    result = {left, top, left + width, top + height};
}

RECT JQToolPrint::GetFrameOnScreen() const {
    const auto* transform = TransformOf(GetView());
    return transform && !m_frameRect.IsEmpty() ? MapRectToDevice(*transform, m_frameRect) : RECT{};
}

JQToolPrint::Grip JQToolPrint::GripAt(POINT point) const {
    const RECT frame = GetFrameOnScreen();
    const RECT corner = CornerOf(frame);
    if (!IsRectEmpty(&frame) && PtInRect(&corner, point))
        return Grip::Corner;
    return PtInRect(&frame, point) ? Grip::Inside : Grip::Outside;
}

bool JQToolPrint::Track(POINT press) {
    const ScopedFlag tracking(m_tracking);
    const RECT start = m_frameScreenRect = GetFrameOnScreen();
    const Grip grip = GripAt(press);
    if (grip == Grip::Outside) {
        GetView().Invalidate();
        return TrackZoomRect(GetView(), press, m_frameScreenRect, GetAspectRatio(), true, false);
    }
    return TrackFrame(GetView(), m_frameScreenRect, [&](POINT pointer) {
        RECT frame = start;
        if (grip == Grip::Inside)
            OffsetRect(&frame, pointer.x - press.x, pointer.y - press.y);
        else
            FitFrameRect(frame, start.left, start.top, std::max(pointer.x - start.left, kLeastWidth),
                         std::max(pointer.y - start.top, 0));
        return frame;
    });
}

bool JQToolPrint::OnLButtonDown(POINT point, UINT) {
    const bool accepted = TransformOf(GetView()) && Track(point) && !IsRectEmpty(&m_frameScreenRect);
    if (const auto* transform = TransformOf(GetView()); accepted && transform)
        m_frameRect = DeviceRectToMap(*transform, m_frameScreenRect);
    GetView().Invalidate();
    return true;
}

bool JQToolPrint::OnSetCursor(UINT hitTest, UINT mouseMessage) {
    const Grip grip = GripAt(PointerIn(GetView()));
    if (grip == Grip::Outside)
        return JQToolBase::OnSetCursor(hitTest, mouseMessage);
    SetCursor(LoadCursorW(nullptr, grip == Grip::Inside ? IDC_SIZEALL : IDC_SIZENWSE));
    return true;
}

void JQToolPrint::Draw(IJQDevice& device) {
    const RECT frame = m_tracking ? m_frameScreenRect : GetFrameOnScreen();
    if (IsRectEmpty(&frame))
        return;
    const HDC dc = DeviceContextOf(device);
    const RECT corner = CornerOf(frame);
    DrawRubberFrame(dc, frame);
    FillRect(dc, &corner, static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH)));
}

} // namespace jqMap
