#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "map/ui/MapView.h"
#include "map/ui/RouteSearchState.h"
#include "map/ui/routes/CarRoutePath.h"
#include "map/ui/routes/PublicTransportRoutePath.h"
#include "map/ui/routes/RouteGraphic.h"
#include "map/view/IPanelledView.h"
#include "map/view/ViewGeometry.h"
#include "map/view/tools/JQToolShiftBase.h"
#include "platform/Rect.h"
#include "platform/windows/Input.h"

// The map window's route, and the tool that sets one of its ends.

using namespace jqMap;

namespace {

constexpr WORD kCursorSetStop = 104;
/// The margin round a route is this part of its size.
constexpr int kMarginDivisor = 10;

/// Null when the graphic is absent, or shows another kind and `create` is off.
template <class Path>
std::shared_ptr<Path> ShownPath(const MapView& map, bool create, std::shared_ptr<Path> make(City&, RouteSearchState&)) {
    RouteGraphic* graphic = map.GetRouteGraphic();
    if (!graphic)
        return nullptr;
    auto path = std::dynamic_pointer_cast<Path>(graphic->GetPath());
    if (!path && create)
        graphic->SetPath(path = make(map.GetCity(), map.GetContext().GetRouteSearchState()));
    return path;
}

GeoRect WithMargin(const GeoRect& extent) {
    const tagGeoPoint margin{ToCoordinate(extent.SpanX() / kMarginDivisor),
                             ToCoordinate(extent.SpanY() / kMarginDivisor)};
    return {PointSub(extent.GetMin(), margin), PointAdd(extent.GetMax(), margin)};
}

} // namespace

class MapView::SetStopTool final : public JQToolShiftBase {
public:
    SetStopTool(IJQMapView& view, RouteSearchState& search)
        : JQToolShiftBase(view, kUnnumberedTool, kCursorSetStop), m_search(search) {}

    StopToolMode GetMode() const { return m_mode; }
    void SetMode(StopToolMode mode) { m_mode = mode; }

    std::wstring GetName() const override { return L"SETROUTESTOP"; }

    bool OnKeyDown(UINT key, UINT, UINT) override {
        if (key != VK_ESCAPE)
            return false;
        GetView().SelectDefaultTool();
        return true;
    }

private:
    void OnClick(POINT point) override {
        const RouteStopEntry stop = m_search.GetPointedStop(DeviceToMap(*TransformOf(GetView()), point));
        if (m_mode == StopToolMode::Start)
            m_search.GetStopList().SetStart(stop);
        else
            m_search.GetStopList().SetFinish(stop);

        m_search.RunRouteSearch();
        GetView().SelectDefaultTool();
    }

    RouteSearchState& m_search;
    StopToolMode m_mode = StopToolMode::Start;
};

void MapView::CreateRouteGraphic() {
    if (!m_city.HasTransportNetwork() && !m_city.HasRoadNetwork())
        return;
    m_routeGraphic = std::make_shared<RouteGraphic>(*m_view, m_city, m_context.GetRouteSearchState());
    m_view->AddGraphic(m_routeGraphic.get());
    m_view->AddGraphic(&m_routeGraphic->GetMarkers());
}

void MapView::ShowRoute(std::shared_ptr<IRoutePath> path, bool zoom) {
    if (m_routeGraphic)
        m_routeGraphic->SetPath(std::move(path));
    if (zoom)
        return ShowWholeRoute();
    // The logos make room for its markers when the map is drawn.
    m_view->SetDirty();
    m_view->Invalidate();
}

void MapView::ShowWholeRoute() {
    if (!m_routeGraphic)
        return;
    const GeoRect extent = m_routeGraphic->GetExtent();
    if (extent.IsEmpty())
        return RefreshMap();

    // Draws the map anew.
    m_view->SetExtent(ExtentToFill(*m_view, m_view->GetControlsRect(), WithMargin(extent)));
}

void MapView::RefreshRoute() {
    if (!m_routeGraphic || !m_routeGraphic->GetPath())
        return;
    m_routeGraphic->GetPath()->InvalidateGeometry();
    m_view->InvalidateArea(nullptr, true);
}

std::shared_ptr<CarRoutePath> MapView::GetCarRoutePath(bool create, bool reset) {
    const auto path = ShownPath(*this, create, CreateCarRoutePath);
    if (path && reset) {
        path->SetDirections(nullptr);
        path->SetPriorities(nullptr);
    }
    return path;
}

std::shared_ptr<PublicTransportRoutePath> MapView::GetTransportRoutePath(bool create, bool clearParts,
                                                                         bool clearPoints) {
    const auto path = ShownPath(*this, create, CreatePublicTransportRoutePath);
    if (path && clearParts)
        path->ClearParts();
    if (path && clearPoints)
        path->ClearPoints();
    return path;
}

void MapView::SetRouteGraphicColor(COLORREF colour, bool highlight) {
    if (m_routeGraphic && highlight)
        m_routeGraphic->SetHighlightColor(colour);
    else if (m_routeGraphic)
        m_routeGraphic->SetRouteColor(colour);
    RefreshMap();
}

void MapView::ActivateStopTool(StopToolMode mode) {
    if (!m_stopTool) {
        auto tool = std::make_unique<SetStopTool>(*m_view, m_context.GetRouteSearchState());
        m_stopTool = tool.get();
        m_view->AddTool(std::move(tool));
    }
    m_stopTool->SetMode(mode);
    m_view->SetCurrentTool(m_stopTool->GetId());
}

bool MapView::IsStopToolActive(StopToolMode mode) const {
    return m_stopTool && GetCurrentToolId() == m_stopTool->GetId() && m_stopTool->GetMode() == mode;
}
