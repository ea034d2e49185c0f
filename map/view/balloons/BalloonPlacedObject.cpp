#include "map/view/balloons/BalloonPlacedObject.h"

#include "map/engine/device/JQRaster.h"
#include "map/view/ViewGeometry.h"
#include "map/view/balloons/BalloonPainter.h"
#include "platform/Rect.h"
#include "platform/windows/Input.h"
#include "platform/windows/Windows.h"

namespace jqMap {
namespace {

SIZE SizeOf(const JQRaster* logo, int margin) {
    return logo ? SIZE{logo->GetWidth() + 2 * margin, logo->GetHeight() + 2 * margin} : SIZE{};
}

POINT NearestIn(const RECT& rect, POINT point) {
    return {std::clamp(point.x, rect.left, rect.right), std::clamp(point.y, rect.top, rect.bottom)};
}

} // namespace

BalloonPlacedObject::BalloonPlacedObject(IJQMapView& view, BalloonKey key, std::shared_ptr<JQRaster> logo)
    : PlacedObject(key, SizeOf(logo.get(), BalloonPainter::kMargin)), m_view(view), m_logo(std::move(logo)) {}

void BalloonPlacedObject::SetAnchor(tagGeoPoint point, IJQDevice& device) {
    m_mapAnchor = point;
    SetScreenAnchor(MapToDevice(*device.GetTransform(), point));
}

RECT BalloonPlacedObject::GetPictureRect() const {
    return RectAround(GetCentre(), SizeOf(m_logo.get(), 0));
}

RECT BalloonPlacedObject::GetBounds() const {
    return Grown(Including(GetPictureRect(), GetAnchor()), BalloonPainter::kReach);
}

void BalloonPlacedObject::Draw(AggCanvas& canvas, BalloonPainter& painter) const {
    if (const RECT picture = GetPictureRect(); !IsRectEmpty(&picture))
        painter.Draw(canvas, {m_logo, picture, GetAnchor(), m_highlighted, m_alpha});
}

bool BalloonPlacedObject::Press(POINT point) {
    if (m_drag)
        return false;
    m_view.SetCaptureElement(this);
    m_drag = Drag{point, {GetCentre().x - point.x, GetCentre().y - point.y}};
    return true;
}

void BalloonPlacedObject::Release() {
    if (std::exchange(m_drag, std::nullopt))
        m_view.ReleaseCaptureElement();
}

// Painting and identifying may both start a pass that ends this object, so nothing follows them.
bool BalloonPlacedObject::ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (!m_drag)
        return false;
    switch (message) {
    case WM_MOUSEMOVE:
        if (wParam & MK_LBUTTON)
            DragTo(PointFromLParam(lParam));
        else
            Release();
        return true;
    case WM_LBUTTONUP: Drop(); return true;
    case WM_CAPTURECHANGED: m_drag.reset(); return true;
    default: return false;
    }
}

void BalloonPlacedObject::DragTo(POINT point) {
    if (!m_drag->moved && IsWithinAClick(point, m_drag->pressed))
        return;
    m_drag->moved = true;
    const RECT before = GetBounds();
    const POINT centre =
        NearestIn(DeviceRectOf(*TransformOf(m_view)), {point.x + m_drag->toCentre.x, point.y + m_drag->toCentre.y});
    SetOffset({centre.x - GetAnchor().x, centre.y - GetAnchor().y});
    const RECT changed = Joined(before, GetBounds());
    m_view.InvalidateArea(&changed, true);
}

void BalloonPlacedObject::Drop() {
    const bool clicked = !m_drag->moved;
    Release();
    if (clicked)
        m_view.SelectObject(GetKey().layerId, GetKey().objectId, SelectMode::Identify);
}

} // namespace jqMap
