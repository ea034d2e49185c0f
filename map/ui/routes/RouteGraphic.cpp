#include "map/ui/routes/RouteGraphic.h"

#include "city/City.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/roads/road_graph_tables.h"
#include "map/engine/device/JQResourceManager.h"
#include "map/engine/device/JQTransformationDevice.h"
#include "map/ui/RouteSearchState.h"
#include "map/view/IPanelledView.h"
#include "map/view/ViewGeometry.h"
#include "platform/Rect.h"
#include "platform/windows/Input.h"
#include "platform/windows/Messages.h"
#include "platform/windows/WaitCursor.h"
#include "platform/windows/WindowParts.h"
#include "routing/car/CarRoutingEngine.h"
#include "strings/MapRouteText.h"

#include <ranges>

// What lies under the pointer, and the dragging.

using namespace jqMap;

namespace {

constexpr WORD kCursorRoute = 989;

/// The line cannot be grabbed so near a marker, in tenths of a millimetre.
constexpr int kStopMarkerMargin = 30;
constexpr int kPriorityMarkerMargin = 15;
/// In pixels.
constexpr int kLineTolerance = 12;
constexpr int kRepaintMargin = 2;

constexpr UINT kPreviewDelay = 500;
constexpr std::size_t kTooManyEdgesForPreview = 100000;

/// The later of two that are as near; null when there are none.
template <class Point>
const Point* NearestOf(const std::vector<Point>& points, tagGeoPoint place) {
    const Point* nearest = nullptr;
    for (const Point& point : points)
        if (!nearest || PointDistance(point.place, place) <= PointDistance(nearest->place, place))
            nearest = &point;
    return nearest;
}

/// Counts the table's rows, since another thread may still be loading the network.
bool IsPreviewQuickEnough(City& city) {
    const auto* edges = city.GetDataFile().get_tables().get<VeskData::tbl_route_edge>();
    return edges && edges->table_row_count() < kTooManyEdgesForPreview;
}

tagGeoPoint SnappedToRoad(City& city, tagGeoPoint place) {
    VeskRouting::CarRoutingEngine* router = city.GetCarRouter();
    tagGeoPoint onRoad{};
    return router && router->FindNetworkPoint(place, onRoad) ? onRoad : place;
}

RECT PixelAt(POINT point) {
    return {point.x, point.y, point.x + 1, point.y + 1};
}

} // namespace

RouteGraphic::RouteGraphic(IJQMapView& view, City& city, RouteSearchState& search)
    : m_view(view), m_city(city), m_search(search), m_priorityMarker(LoadPriorityMarker()),
      m_cursor(view.GetResourceManager().GetCursor(kCursorRoute)) {}

void RouteGraphic::SetPath(std::shared_ptr<IRoutePath> path) {
    m_path = std::move(path);
    m_target = {};
}

GeoRect RouteGraphic::GetExtent() const {
    GeoRect extent = m_path ? m_path->GetExtent() : GeoRect();
    if (!extent.IsEmpty())
        for (const LetteredPoint& point : GetLetteredPoints(*m_path))
            extent = Union(extent, {point.place, point.place});
    return extent;
}

// Hit tests

POINT RouteGraphic::ToScreen(tagGeoPoint place) const {
    return MapToDevice(*TransformOf(m_view), place);
}

tagGeoPoint RouteGraphic::ToMap(POINT point) const {
    return DeviceToMap(*TransformOf(m_view), point);
}

RECT RouteGraphic::GetScreenRect(const Target& target) const {
    IJQDevice* screen = m_view.GetTransformationDevice();
    return screen ? target.marker.GetRect(*screen, ToScreen(target.place)) : RECT{};
}

bool RouteGraphic::IsWithin(POINT point, const Target& target, int marginInTenthsOfMm) const {
    const RECT marker = GetScreenRect(target);
    if (IsRectEmpty(&marker))
        return false;
    const RECT reach =
        Grown(marker, m_view.GetTransformationDevice()->GetGraphLibScale()->ToDevicePixels(marginInTenthsOfMm));
    return PtInRect(&reach, point);
}

RouteGraphic::Target RouteGraphic::FindNearestPoint(tagGeoPoint point) const {
    const std::vector<LetteredPoint> points = GetLetteredPoints(*m_path);
    const LetteredPoint* nearest = NearestOf(points, point);
    if (!nearest)
        return {};
    return {.kind = Target::Kind::RoutePoint,
            .marker = GetStopMarker(m_search, nearest->letters, true),
            .place = nearest->place,
            .pointIndex = nearest->index};
}

RouteGraphic::Target RouteGraphic::FindNearestPriority(tagGeoPoint point) const {
    const std::vector<ViaPoint> points = GetViaPoints(*m_path);
    const ViaPoint* nearest = NearestOf(points, point);
    if (!nearest)
        return {};
    return {.kind = Target::Kind::Priority,
            .marker = m_priorityMarker,
            .place = nearest->place,
            .position = nearest->position};
}

int RouteGraphic::HitTestStopMarker(tagGeoPoint point) const {
    if (!m_path || !TransformOf(m_view))
        return -1;
    const Target nearest = FindNearestPoint(point);
    return IsWithin(ToScreen(point), nearest) ? nearest.pointIndex : -1;
}

bool RouteGraphic::HitTestPriorityMarker(tagGeoPoint point, VeskRouting::PriorityPosition& position) const {
    if (!m_path || !TransformOf(m_view))
        return false;
    const Target nearest = FindNearestPriority(point);
    if (nearest.kind != Target::Kind::None)
        position = nearest.position;
    return IsWithin(ToScreen(point), nearest);
}

RouteGraphic::Target RouteGraphic::FindMarkerAt(POINT point) const {
    if (!m_path)
        return {};
    const tagGeoPoint place = ToMap(point);
    for (const Target& marker : {FindNearestPoint(place), FindNearestPriority(place)})
        if (IsWithin(point, marker))
            return marker;
    return {};
}

RouteGraphic::Target RouteGraphic::HitTest(POINT point) const {
    if (!m_path)
        return {};
    if (const Target marker = FindMarkerAt(point); marker.kind != Target::Kind::None)
        return marker;

    const tagGeoPoint place = ToMap(point);
    if (IsWithin(point, FindNearestPoint(place), kStopMarkerMargin) ||
        IsWithin(point, FindNearestPriority(place), kPriorityMarkerMargin))
        return {};

    const auto hit = m_path->HitTestLine(place, TransformOf(m_view)->DeviceLengthToMap(kLineTolerance));
    if (!hit)
        return {};
    return {.kind = Target::Kind::Line, .marker = m_priorityMarker, .place = hit->nearest, .position = hit->position};
}

bool RouteGraphic::GetToolTip(POINT point, ToolTipInfo& tip) {
    if (!IsWithin(point, m_target))
        return false;
    tip = {.title = LoadStringResource(MapRouteText::kDragToChange), .text = {}, .image = nullptr};
    return true;
}

std::optional<PointedThing> RouteGraphic::FindThingAt(POINT, tagGeoPoint place) {
    IJQDevice* screen = m_path ? m_view.GetTransformationDevice() : nullptr;
    if (!screen)
        return std::nullopt;
    for (const bool highlighted : {true, false}) {
        // The last one drawn lies on top.
        for (const tagGeoPoint stop : m_path->GetStopPoints(highlighted) | std::views::reverse) {
            const auto [layer, objectId] = m_path->GetStopFeature(stop);
            const GeoObject* object = layer ? layer->GetObject(objectId) : nullptr;
            if (object && layer->Covers(*object, *screen, place))
                return PointedThing{.object = FoundObject{layer->GetId(), objectId}};
        }
    }
    return std::nullopt;
}

// Messages

bool RouteGraphic::ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (!TransformOf(m_view))
        return false;

    switch (message) {
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK: return OnButtonDown(PointFromLParam(lParam), message == WM_LBUTTONDBLCLK);
    case WM_MOUSEMOVE: return OnMouseMove(PointFromLParam(lParam), wParam);
    case WM_SETCURSOR: return ShowCursor();
    case WM_GETPARTS: DescribeParts(lParam); return false;
    case WM_MOUSELEAVE:
        if (!m_drag && m_target.kind == Target::Kind::Line)
            SetTarget({});
        return false;
    }
    if (!m_drag)
        return false;

    if (message == WM_LBUTTONUP)
        OnButtonUp(PointFromLParam(lParam));
    else if (message == WM_CAPTURECHANGED)
        GiveUp(*std::exchange(m_drag, std::nullopt));
    else if (message == WM_KEYDOWN && wParam == VK_ESCAPE)
        m_view.ReleaseCaptureElement();
    else if (message == WM_TIMER && wParam == kPreviewTimer)
        Drop(*m_drag, false);
    else
        return false;
    return true;
}

bool RouteGraphic::Markers::ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    const bool isPress = message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK;
    if (message == WM_MOUSELEAVE && !m_route.m_drag && m_route.m_target.kind != Target::Kind::Line)
        m_route.SetTarget({});
    if ((!isPress && message != WM_MOUSEMOVE && message != WM_SETCURSOR) || !TransformOf(m_route.m_view))
        return false;
    const POINT point = message == WM_SETCURSOR ? PointerIn(m_route.m_view) : PointFromLParam(lParam);
    return m_route.FindMarkerAt(point).kind != Target::Kind::None && m_route.ProcessMessage(message, wParam, lParam);
}

bool RouteGraphic::OnButtonDown(POINT point, bool isSecondPress) {
    if (m_drag)
        return true;
    const Target target = m_target = HitTest(point);
    if (target.kind == Target::Kind::None)
        return false;

    m_view.SetCaptureElement(this);
    const POINT drop = target.kind == Target::Kind::RoutePoint ? ToScreen(target.place) : point;
    m_drag = {.pressed = point,
              .isSecondPress = isSecondPress,
              .grabOffset = {point.x - drop.x, point.y - drop.y},
              .origin = target.place,
              .dropPosition = drop,
              .dropPlace = target.place};
    return true;
}

// Nothing follows what searches or identifies: both paint, and may give the graphic another path.
void RouteGraphic::OnButtonUp(POINT point) {
    FollowPointer(point);
    const Drag drag = *std::exchange(m_drag, std::nullopt);
    if (!drag.hasMoved)
        SetTarget({});
    m_view.ReleaseCaptureElement();
    const auto& panelled = dynamic_cast<const IPanelledView&>(m_view);
    if (drag.hasMoved && panelled.IsClear(Joined(PixelAt(point), PixelAt(drag.dropPosition))))
        Drop(drag, true);
    else if (drag.hasMoved)
        GiveUp(drag);
    else if (!drag.isSecondPress)
        m_view.IdentifyAt(ToMap(drag.pressed), SelectMode::Identify);
}

bool RouteGraphic::OnMouseMove(POINT point, WPARAM keys) {
    if (!m_drag && (keys & MK_RBUTTON))
        return false;
    if (m_drag)
        FollowPointer(point);
    else
        SetTarget(HitTest(point));
    return ShowCursor();
}

void RouteGraphic::SetTarget(const Target& target) {
    const RECT before = GetScreenRect(m_target);
    m_target = target;
    if (RECT changed = Joined(before, GetScreenRect(m_target)); !IsRectEmpty(&changed)) {
        changed = Grown(changed, kRepaintMargin);
        m_view.InvalidateArea(&changed, true);
    }
}

void RouteGraphic::FollowPointer(POINT point) {
    m_drag->hasMoved |= !IsWithinAClick(m_drag->pressed, point);
    const POINT position{point.x - m_drag->grabOffset.x, point.y - m_drag->grabOffset.y};
    if (!m_drag->hasMoved || position == m_drag->dropPosition)
        return;
    m_drag->dropPosition = position;
    m_drag->dropPlace = ToMap(position);
    if (IsPreviewQuickEnough(m_city))
        SetTimer(m_view.GetWindow(), kPreviewTimer, kPreviewDelay, nullptr);

    Target moved = m_target;
    moved.place =
        m_target.kind == Target::Kind::RoutePoint ? m_drag->dropPlace : SnappedToRoad(m_city, m_drag->dropPlace);
    SetTarget(moved);
}

void RouteGraphic::Drop(const Drag& drag, bool commit) {
    const WaitCursor wait;
    KillTimer(m_view.GetWindow(), kPreviewTimer);
    if (!commit)
        m_drag->hasPreview = true;

    // A commit searches, which paints, and may give the graphic another path.
    const std::shared_ptr<IRoutePath> path = m_path;
    const Target target = commit ? std::exchange(m_target, {}) : m_target;

    const tagGeoPoint place = drag.dropPlace;
    std::optional<tagGeoPoint> onRoad;
    switch (target.kind) {
    case Target::Kind::None: return;
    case Target::Kind::RoutePoint: path->MovePoint(m_search.GetPointedStop(place), target.pointIndex, commit); return;
    case Target::Kind::Priority: onRoad = path->MovePriority(place, target.position, commit); break;
    case Target::Kind::Line: onRoad = path->InsertPriority(place, target.position, commit); break;
    }
    m_target.place = onRoad.value_or(place);
}

void RouteGraphic::GiveUp(const Drag& drag) {
    KillTimer(m_view.GetWindow(), kPreviewTimer);
    const Target target = std::exchange(m_target, {});
    if (drag.hasPreview && target.kind != Target::Kind::None) {
        if (target.kind == Target::Kind::RoutePoint)
            m_path->MovePoint({.point = drag.origin}, target.pointIndex, false);
        m_path->EndPreviews();
    }
    m_view.Invalidate();
}

bool RouteGraphic::ShowCursor() const {
    if (m_target.kind == Target::Kind::None)
        return false;
    SetCursor(m_cursor ? m_cursor->GetHandle() : LoadCursorW(nullptr, IDC_ARROW));
    return true;
}

void RouteGraphic::DescribeParts(LPARAM parts) const {
    if (!m_path)
        return;

    for (const LetteredPoint& point : GetLetteredPoints(*m_path)) {
        const Target marker{.marker = GetStopMarker(m_search, point.letters, false), .place = point.place};
        PartsOf(parts).push_back({.rect = GetScreenRect(marker), .tag = L"Route." + point.letters});
    }
    for (const ViaPoint& point : GetViaPoints(*m_path)) {
        const Target marker{.marker = m_priorityMarker, .place = point.place};
        PartsOf(parts).push_back({.rect = GetScreenRect(marker), .tag = L"Route.Via"});
    }
}
