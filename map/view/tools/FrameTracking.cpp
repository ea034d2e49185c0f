#include "map/view/tools/FrameTracking.h"

#include "map/engine/device/GdiObject.h"
#include "map/view/ViewGeometry.h"
#include "map/view/tools/CaptureLoop.h"
#include "platform/Rect.h"
#include "platform/drawing/Shapes.h"
#include "platform/windows/Input.h"

namespace jqMap {
namespace {

/// What a tool may draw around its frame.
constexpr int kFrameMargin = 6;

void ChangeFrame(IJQMapView& view, RECT& frame, const RECT& changed) {
    const RECT before = std::exchange(frame, changed);
    const RECT dirty = Joined(Grown(before, kFrameMargin), Grown(changed, kFrameMargin));
    view.InvalidateArea(&dirty, true);
}

RECT Around(POINT centre, int halfWidth, double aspect) {
    const int halfHeight = ToCoordinate(halfWidth / aspect);
    return {centre.x - halfWidth, centre.y - halfHeight, centre.x + halfWidth, centre.y + halfHeight};
}

int CoveringHalfWidth(int halfWidth, int halfHeight, double aspect) {
    return ToCoordinate(halfWidth / aspect) > halfHeight ? halfWidth : ToCoordinate(halfHeight * aspect);
}

RECT Spanned(POINT a, POINT b) {
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}

} // namespace

bool TrackFrame(IJQMapView& view, RECT& frame, const std::function<RECT(POINT)>& frameFor, const POINT* menuPoint) {
    if (GetCapture())
        return false;
    CaptureLoop loop(view.GetWindow());
    for (MSG message; loop.Next(message) && !IsEscape(message);) {
        switch (message.message) {
        case WM_MOUSEMOVE: ChangeFrame(view, frame, frameFor(PointFromLParam(message.lParam))); break;
        case WM_LBUTTONUP: return true;
        case WM_RBUTTONUP:
            if (!menuPoint || *menuPoint != PointFromLParam(message.lParam))
                return true;
            DispatchMessageW(&message);
            return false;
        case WM_LBUTTONDOWN:
        case WM_RBUTTONDOWN: return false;
        case WM_KEYDOWN: break;
        default: DispatchMessageW(&message);
        }
    }
    return false;
}

bool TrackZoomRect(IJQMapView& view, POINT press, RECT& frame, double aspect, bool keepAspect, bool rightRelease) {
    if (GetCapture())
        return false;
    const auto frameFor = [&](POINT pointer) {
        const int halfWidth = CoveringHalfWidth(std::abs(pointer.x - press.x), std::abs(pointer.y - press.y), aspect);
        return keepAspect ? Around(press, halfWidth, aspect) : Spanned(press, pointer);
    };
    frame = Spanned(press, press);
    if (!TrackFrame(view, frame, frameFor, rightRelease ? &press : nullptr))
        return false;
    if (!keepAspect && !IsRectEmpty(&frame))
        frame = Around(CentreOf(frame), FitHalfWidth(frame, aspect), aspect);
    return true;
}

int FitHalfWidth(const RECT& rect, double aspect) {
    return CoveringHalfWidth(Width(rect) / 2, Height(rect) / 2, aspect);
}

void DrawRubberFrame(HDC dc, const RECT& frame) {
    const POINT outline[] = {{frame.left, frame.top},
                             {frame.right, frame.top},
                             {frame.right, frame.bottom},
                             {frame.left, frame.bottom},
                             {frame.left, frame.top}};
    const ScopedSelection pen(dc, GetStockObject(WHITE_PEN));
    const ScopedSetting mix(dc, SetROP2, R2_XORPEN);
    Polyline(dc, outline, std::size(outline));
}

} // namespace jqMap
