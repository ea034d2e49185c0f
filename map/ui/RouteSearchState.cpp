#include "map/ui/RouteSearchState.h"

#include "api/idl/Directory.h"
#include "api/util/values/CriteriaSet.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "core/text/StringResource.h"
#include "directory/DirectoryCollection.h"
#include "map/ui/MapView.h"
#include "map/ui/routes/CarTransportTypes.h"
#include "map/ui/routes/RouteGraphic.h"
#include "routing/car/CarRoutingEngine.h"
#include "strings/FrameText.h"
#include "strings/MapRouteText.h"

namespace {

RouteGraphic* FindRouteGraphic(const BaseViewThreadContext& context) {
    return context.GetFrame() ? context.GetMapView().GetRouteGraphic() : nullptr;
}

int FirstCarIndex(City& city) {
    return city.HasTransportNetwork() ? 1 : 0;
}

} // namespace

RouteSearchState::RouteSearchState(BaseViewThreadContext& context) : m_context(context), m_stops(context) {}

RouteSearchState::~RouteSearchState() = default;

void RouteSearchState::RunRouteSearch() {
    const auto hasNetwork = [this] {
        return m_stops.IsPublicTransport() ? m_context.GetCity().HasTransportNetwork()
                                           : m_context.GetCity().HasRoadNetwork();
    };
    // The list falls back to what the city has.
    if (!hasNetwork())
        m_stops.SetTransportType(RouteStopList::kPublicTransport);

    const auto criteria = VeskUtil::CreateCriteriaSet();
    std::wstring transport;
    std::wstring route;
    if (!hasNetwork() || !m_stops.MakeSearchCriteria(criteria, transport, route))
        return;

    const std::wstring heading = LoadStringResource(MapRouteText::kRouteSearch);
    const bool namesNoPlace = m_stops.GetStartCaption().empty() && m_stops.GetFinishCaption().empty();
    const std::wstring description =
        namesNoPlace ? LoadStringResource(FrameText::kNoCriteria) : L"<caption>" + heading + L"</caption>" + route;
    DirectoryCollection& directories = m_context.GetDirectoryCollection();
    directories.Search(criteria, heading + L": " + transport, description);
    if (const auto page = directories.GetPageDirectory(DirectoryCollection::kTransportPageTag))
        directories.ActivatePage(page);
}

void RouteSearchState::ClearRoute() {
    m_stops.Clear();
    RunRouteSearch();
    if (FindRouteGraphic(m_context))
        m_context.GetMapView().ShowRoute(nullptr, false);
}

int RouteSearchState::HitTestStop(jqMap::tagGeoPoint point) const {
    const RouteGraphic* graphic = FindRouteGraphic(m_context);
    return graphic ? graphic->HitTestStopMarker(point) : -1;
}

bool RouteSearchState::HitTestPriority(jqMap::tagGeoPoint point, VeskRouting::PriorityPosition& position) const {
    const RouteGraphic* graphic = FindRouteGraphic(m_context);
    return graphic && graphic->HitTestPriorityMarker(point, position);
}

std::vector<std::wstring> RouteSearchState::GetTransportTypeCaptions() const {
    std::vector<std::wstring> captions;
    if (m_context.GetCity().HasTransportNetwork())
        captions.push_back(LoadStringResource(MapRouteText::kPublicTransport));
    for (const CarTransportType& type : GetCarTransportTypes(m_context.GetCity()))
        captions.push_back(type.caption);
    return captions;
}

int RouteSearchState::GetTransportTypeIndex() const {
    const int carIndex =
        m_stops.IsPublicTransport() ? -1 : FindCarTransportType(m_context.GetCity(), m_stops.GetTransportType());
    return carIndex < 0 ? 0 : FirstCarIndex(m_context.GetCity()) + carIndex;
}

void RouteSearchState::SelectTransportType(int index) {
    if (index == 0 && m_context.GetCity().HasTransportNetwork())
        return m_stops.SetTransportType(RouteStopList::kPublicTransport);
    VeskRouting::CarRoutingEngine* router = m_context.GetCity().GetCarRouter();
    if (!router)
        return;

    const int carIndex = index - FirstCarIndex(m_context.GetCity());
    const std::vector<CarTransportType> types = GetCarTransportTypes(m_context.GetCity());
    if (carIndex < 0 || carIndex >= std::ssize(types))
        return m_stops.ResetToCarType();
    router->SetTransportType(carIndex);
    m_stops.SetTransportType(types[carIndex].code);
}
