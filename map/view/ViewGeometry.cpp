#include "map/view/ViewGeometry.h"

#include "map/engine/device/JQTransformationDevice.h"
#include "map/engine/project/IJQMapProject.h"
#include "platform/windows/Input.h"
#include "platform/windows/Windows.h"

namespace jqMap {

IJQDeviceBufferedTransformation* TransformOf(const IJQMapView& view) {
    JQTransformationDevice* device = view.GetTransformationDevice();
    return device ? device->GetTransform() : nullptr;
}

POINT MapToDevice(const IJQDeviceTransformation& transform, tagGeoPoint point) {
    POINT result;
    transform.MapToDevice(&point, &result, 1);
    return result;
}

tagGeoPoint DeviceToMap(const IJQDeviceTransformation& transform, POINT point) {
    tagGeoPoint result;
    transform.DeviceToMap(&point, &result, 1);
    return result;
}

RECT MapRectToDevice(const IJQDeviceTransformation& transform, const GeoRect& rect) {
    RECT result;
    transform.MapRectToDevice(rect, result);
    return result;
}

GeoRect DeviceRectToMap(const IJQDeviceTransformation& transform, const RECT& rect) {
    GeoRect result;
    transform.DeviceRectToMap(rect, result);
    return result;
}

RECT DeviceRectOf(const IJQDeviceTransformation& transform) {
    RECT result;
    return transform.GetDeviceRect(result);
}

tagGeoPoint CentreOf(const GeoRect& rect) {
    return {static_cast<int>(rect.x1 + rect.SpanX() / 2), static_cast<int>(rect.y1 + rect.SpanY() / 2)};
}

POINT CentreOf(const RECT& rect) {
    return {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
}

RECT Joined(const RECT& a, const RECT& b) {
    RECT joined;
    UnionRect(&joined, &a, &b);
    return joined;
}

RECT Grown(RECT rect, int margin) {
    InflateRect(&rect, margin, margin);
    return rect;
}

RECT Moved(RECT rect, int dx, int dy) {
    if (!IsRectEmpty(&rect))
        OffsetRect(&rect, dx, dy);
    return rect;
}

bool IsXAxisVertical(const IJQMapProject& project) {
    constexpr int kUp = 1, kDown = 4;
    return project.GetXAxisCode() == kUp || project.GetXAxisCode() == kDown;
}

GeoRect ShiftedExtent(const IJQMapView& view, POINT pixels) {
    const auto* transform = TransformOf(view);
    if (!transform)
        return {};
    RECT window = DeviceRectOf(*transform);
    OffsetRect(&window, pixels.x, pixels.y);
    const tagGeoPoint corner = DeviceRectToMap(*transform, window).GetMin();
    const GeoRect visible = view.GetExtent();
    return {corner, PointAdd(corner, PointSub(visible.GetMax(), visible.GetMin()))};
}

GeoRect KeptOnMap(const IJQMapView& view, const GeoRect& extent) {
    return ShiftedInto(extent, Union(view.GetProject()->GetExtent(), view.GetExtent()));
}

std::optional<GeoRect> PannedExtent(const IJQMapView& view, POINT pixels) {
    const auto* transform = TransformOf(view);
    if (!transform)
        return std::nullopt;
    const GeoRect panned = KeptOnMap(view, ShiftedExtent(view, pixels));
    if (MapRectToDevice(*transform, panned) == MapRectToDevice(*transform, view.GetExtent()))
        return std::nullopt;
    return panned;
}

bool IsWithinAClick(POINT pressed, POINT now) {
    constexpr int kTremble = 3;
    return std::abs(pressed.x - now.x) <= kTremble && std::abs(pressed.y - now.y) <= kTremble;
}

POINT PointerIn(const IJQMapView& view) {
    POINT point{};
    GetCursorPos(&point);
    ScreenToClient(view.GetWindow(), &point);
    return point;
}

} // namespace jqMap
