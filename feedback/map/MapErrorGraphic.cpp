#include "feedback/map/MapErrorGraphic.h"

#include "core/drawing/DcStateGuard.h"
#include "core/drawing/OffscreenDC.h"
#include "map/view/ViewGeometry.h"
#include "platform/Rect.h"
#include "platform/drawing/Text.h"
#include "platform/drawing/WinImage.h"
#include "platform/programs/Resources.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Input.h"
#include "ui/frame/VeskPaintManager.h"

using namespace jqMap;

namespace Feedback {
namespace {

/// A pixel that is fainter lets the mouse through.
constexpr BYTE kLeastAlpha = 211;
constexpr SIZE kCaptionPadding{5, 2};
constexpr COLORREF kCaptionColour = RGB(255, 255, 255);

SIZE MeasureCaption(const std::wstring& caption) {
    const OffscreenDC dc(nullptr, {0, 0, 1, 1});
    SelectObject(dc, GetVeskPaintManager().GetMarkerFont());
    SIZE size{};
    GetTextExtentPoint32W(dc, caption.c_str(), static_cast<int>(caption.size()), &size);
    return size;
}

bool IsMouseMessage(UINT message) {
    return (message >= WM_MOUSEFIRST && message <= WM_MOUSELAST) || message == WM_SETCURSOR ||
           message == WM_CAPTURECHANGED;
}

} // namespace

MapErrorGraphic::MapErrorGraphic(IJQMapView& view, const fipWinImage& picture, std::wstring caption,
                                 const Layout& layout)
    : m_view(view), m_picture(picture), m_shape(StretchNineGrid(picture, layout.size, layout.margins)),
      m_caption(std::move(caption)), m_layout(layout) {}

MapErrorGraphic::~MapErrorGraphic() {
    SetVisible(false);
}

void MapErrorGraphic::SetPosition(tagGeoPoint position) {
    const RECT before = GetBounds();
    m_position = position;
    if (!m_visible)
        return;
    if (const RECT changed = Joined(before, GetBounds()); !IsRectEmpty(&changed))
        m_view.InvalidateArea(&changed, true);
}

void MapErrorGraphic::MoveBy(int dx, int dy) {
    if (const auto* transform = TransformOf(m_view)) {
        const POINT place = MapToDevice(*transform, m_position);
        SetPosition(DeviceToMap(*transform, {place.x + dx, place.y + dy}));
    }
}

void MapErrorGraphic::SetVisible(bool visible) {
    if (visible == m_visible)
        return;
    if (m_dragPoint)
        m_view.ReleaseCaptureElement();
    m_dragPoint.reset();

    m_visible = visible;
    if (visible)
        m_view.AddGraphic(this);
    else
        m_view.RemoveGraphic(this);
    if (const RECT bounds = GetBounds(); !IsRectEmpty(&bounds))
        m_view.InvalidateArea(&bounds, false);
}

RECT MapErrorGraphic::GetBounds() {
    const auto* transform = TransformOf(m_view);
    if (!transform || !HasPosition())
        return {};
    const POINT place = MapToDevice(*transform, m_position);
    const LONG left = place.x - m_layout.anchor.x, top = place.y - m_layout.anchor.y;
    return {left, top, left + m_layout.size.cx, top + m_layout.size.cy};
}

void MapErrorGraphic::DrawOnDC(HDC dc) {
    const RECT bounds = GetBounds();
    if (!m_visible || IsRectEmpty(&bounds))
        return;
    m_picture.DrawNineGrid(dc, bounds, m_layout.margins);

    const DcStateGuard guard(dc);
    SelectObject(dc, GetVeskPaintManager().GetMarkerFont());
    SetTextColor(dc, kCaptionColour);
    SetBkMode(dc, TRANSPARENT);
    RECT text = Moved(m_layout.caption, bounds.left, bounds.top);
    DrawTextW(dc, m_caption.c_str(), -1, &text, DT_SINGLELINE | DT_CENTER | DT_VCENTER | DT_NOPREFIX);
}

void MapErrorGraphic::Draw(IJQDevice& device) {
    DrawOnDC(DeviceContextOf(device));
}

bool MapErrorGraphic::IsHit(POINT point) {
    const RECT bounds = GetBounds();
    if (!PtInRect(&bounds, point))
        return false;
    // The picture's lowest row comes first.
    return m_shape->getPixelColor(point.x - bounds.left, bounds.bottom - point.y - 1).rgbReserved >= kLeastAlpha;
}

bool MapErrorGraphic::ProcessMessage(UINT message, WPARAM, LPARAM lParam) {
    if (!m_visible || !HasPosition() || !IsMouseMessage(message))
        return false;

    POINT point = message == WM_SETCURSOR ? PointerIn(m_view) : PointFromLParam(lParam);
    if (message == WM_MOUSEWHEEL)
        ScreenToClient(m_view.GetWindow(), &point);
    if (m_dragPoint)
        return OnDragMessage(message, point);
    if (message == WM_CAPTURECHANGED || !IsHit(point))
        return false;

    if (message == WM_SETCURSOR) {
        SetCursor(LoadCursorW(nullptr, IDC_SIZEALL));
    } else if (message == WM_LBUTTONDOWN) {
        m_view.BringGraphicToFront(this, true);
        m_view.SetCaptureElement(this);
        m_dragPoint = point;
    }
    return true;
}

bool MapErrorGraphic::OnDragMessage(UINT message, POINT point) {
    switch (message) {
    case WM_MOUSEMOVE: {
        const POINT last = std::exchange(*m_dragPoint, point);
        MoveBy(point.x - last.x, point.y - last.y);
        return true;
    }
    case WM_LBUTTONDOWN:
    case WM_LBUTTONUP:
    case WM_RBUTTONDOWN:
    case WM_RBUTTONUP: m_view.ReleaseCaptureElement(); return true;
    case WM_CAPTURECHANGED: m_dragPoint.reset(); return true;
    default: return false;
    }
}

std::unique_ptr<MapErrorGraphic> CreateMapErrorMarker(IJQMapView& view, UINT picture, const RECT& margins, POINT anchor,
                                                      const std::wstring& caption) {
    const SIZE text = MeasureCaption(caption);
    const POINT corner{margins.left + kCaptionPadding.cx, margins.top + kCaptionPadding.cy};
    const SIZE size{corner.x + text.cx + kCaptionPadding.cx + margins.right,
                    corner.y + text.cy + kCaptionPadding.cy + margins.bottom};

    const auto source = LoadPngResource(MAKEINTRESOURCEW(picture));
    const MapErrorGraphic::Layout layout{
        .size = size,
        .margins = margins,
        .anchor = {anchor.x + size.cx - source->getSize().cx, anchor.y + size.cy - source->getSize().cy},
        .caption = {corner.x, corner.y, corner.x + text.cx, corner.y + text.cy},
    };
    return std::make_unique<MapErrorGraphic>(view, *source, caption, layout);
}

} // namespace Feedback
