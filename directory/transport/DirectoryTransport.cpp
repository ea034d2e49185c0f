#include "directory/transport/DirectoryTransport.h"

#include "api/idl/Callouts.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "core/Exceptions.h"
#include "core/text/ParseUnsigned.h"
#include "directory/cells/TemplateCell.h"
#include "directory/transport/car/CarRouteInfoCardsController.h"
#include "directory/transport/car/CarRoutePoints.h"
#include "directory/transport/cells/RouteNotices.h"
#include "directory/transport/search/CarRouteHelper.h"
#include "directory/transport/search/TransportRouteHelper.h"
#include "directory/transport/search/TransportSearch.h"
#include "directory/transport/trip/Trip.h"
#include "map/ui/MapObjectInfoActions.h"
#include "map/ui/MapView.h"
#include "map/ui/RouteSearchState.h"
#include "map/ui/routes/PublicTransportRoutePath.h"
#include "strings/TransportText.h"

using namespace VeskCore;
using VeskHidden::IRouteSettingsPriv;

namespace {

constexpr OwnDirectory::Page kPage{.tag = DirectoryCollection::kTransportPageTag,
                                   .placementCode = L"0020DirTransport",
                                   .caption = TransportText::kTransport,
                                   .description = TransportText::kTransportTip,
                                   .icon = {377, 378},
                                   .countedAs = {}};

/// Nothing for criteria that ask for no route.
std::optional<std::wstring> FindVehicleType(const ComPtr<ICriteriaSet>& criteria) {
    if (!criteria || !Ask(criteria, &ICriteriaSet::get_Exists, SearchKeywords::searchkwd_vehicle_type_))
        return std::nullopt;
    return RouteCriteria(criteria).ReadVehicleType();
}

/// An end that was not found has only the text that was typed for it.
void ShowUnfoundEnds(RouteStopList& stops, const RoutePointCriteria& start, const RoutePointCriteria& end) {
    if (!start.position && !start.name.empty())
        stops.ClearStop(0, start.name);
    if (!end.position && !end.name.empty())
        stops.ClearStop(-1, end.name);
}

} // namespace

DirectoryTransport::DirectoryTransport(BaseViewThreadContext& context)
    : OwnDirectory(context, kPage), m_images(context.GetRouteSearchState().GetTransportRasterSet()),
      m_cardStyle(L"<style>" + CellTemplate(context.GetCity(), L"Transport/cards.css").Render({}) + L"</style>"),
      m_statistics(context), m_infoCards(std::make_unique<CarRouteInfoCardsController>(*this)) {}

DirectoryTransport::~DirectoryTransport() = default;

void DirectoryTransport::Close() {
    m_infoCards.reset();
    m_storage = nullptr;
    OwnDirectory::Close();
}

MapView& DirectoryTransport::GetMap() const {
    return GetContext().GetMapView();
}

DirectoryTransport::CarRouteInfoCardsController& DirectoryTransport::GetCarRouteInfoCards() const {
    if (!m_infoCards)
        throw Tesvil::exception("directory is closed");
    return *m_infoCards;
}

void DirectoryTransport::CountRouteSearch(bool byCar) {
    ExtStat::AddSearchRouteRecord(m_statistics, byCar ? ExtStat::RouteKind::Car : ExtStat::RouteKind::PublicTransport);
}

ComPtr<IDirectorySearchCursor> DirectoryTransport::Search(const ComPtr<ICriteriaSet>& criteria) {
    const std::optional<std::wstring> vehicle = FindVehicleType(criteria);
    if (vehicle && *vehicle != GetContext().GetRouteSearchState().GetStopList().GetTransportType()) {
        if (*vehicle == RouteStopList::kPublicTransport)
            ShowTransportRoutePoints(criteria);
        else
            ShowCarRoutePoints(criteria);
    }

    m_storage = CreateCustomDataStorage();
    GetCarRouteInfoCards().ClearCards();
    if (!criteria || Ask(criteria, &ICriteriaSet::get_Empty))
        return CreateCellCursor({});
    if (IsInitialSearch(criteria))
        return CreateCellCursor({CreateTransportInitialCell()});

    CellControllers results = SearchTransport(*this, criteria, m_storage);
    if (results.empty())
        results.push_back(MakeNoResultsCell(L"Transport/no_results.html"));

    const int count = static_cast<int>(results.size());
    CellControllers cells = MakeLeadingCards(criteria, count);
    std::ranges::move(results, std::back_inserter(cells));
    std::ranges::move(MakeTrailingCards(criteria, count), std::back_inserter(cells));
    return CreateCellCursor(std::move(cells));
}

void DirectoryTransport::ShowTransportRoutePoints(const ComPtr<ICriteriaSet>& criteria) {
    const RouteCriteria reader(criteria);
    RouteStopList& stops = GetContext().GetRouteSearchState().GetStopList();
    stops.Clear();
    stops.SetTransportType(RouteStopList::kPublicTransport);

    const RoutePointCriteria start = ReadRoutePoint(reader.GetHelper(), RoutePointRole::Start);
    const RoutePointCriteria end = ReadRoutePoint(reader.GetHelper(), RoutePointRole::End);
    if (start.position)
        stops.SetStart(MakeRouteStopEntry(start));
    if (end.position)
        stops.SetFinish(MakeRouteStopEntry(end));
    ShowUnfoundEnds(stops, start, end);
}

void DirectoryTransport::ShowCarRoutePoints(const ComPtr<ICriteriaSet>& criteria) {
    const RouteCriteria reader(criteria);
    RouteStopList& stops = GetContext().GetRouteSearchState().GetStopList();
    FillCarRouteStops(criteria, stops);
    ShowUnfoundEnds(stops, ReadRoutePoint(reader.GetHelper(), RoutePointRole::Start),
                    ReadRoutePoint(reader.GetHelper(), RoutePointRole::End));
    stops.SetTransportType(reader.ReadVehicleType());

    if (const auto settings = reader.ReadRouteSettings()) {
        stops.SetRoadStateTime(Ask(settings, &IRouteSettingsPriv::GetRouteTime));
        stops.SetRouteCriterion(Ask(settings, &IRouteSettingsPriv::GetRouteOption));
    }
}

Variant DirectoryTransport::GetState() {
    return Variant(m_storage.Get());
}

void DirectoryTransport::RestoreState(const Variant& state) {
    const bool isObject = state.vt == VT_UNKNOWN || state.vt == VT_DISPATCH;
    m_storage = QueryAs<Private::IDirTransportCustomDataStorage>(isObject ? state.punkVal : nullptr);

    const ComPtr<ICriteriaSet> criteria = GetContext().GetDirectoryCollection().GetCurrentCriteria();
    const std::optional<std::wstring> vehicle = FindVehicleType(criteria);
    if (vehicle == RouteStopList::kPublicTransport)
        RestoreTransportRoute(criteria);
    else if (vehicle)
        RestoreCarRoute(criteria);
}

void DirectoryTransport::RestoreTransportRoute(const ComPtr<ICriteriaSet>& criteria) {
    // A car route's callouts must not outlast it.
    GetCarRouteInfoCards().ClearCards();

    const RouteCriteria reader(criteria);
    const RoutePointCriteria start = ReadRoutePoint(reader.GetHelper(), RoutePointRole::Start);
    const RoutePointCriteria end = ReadRoutePoint(reader.GetHelper(), RoutePointRole::End);
    const auto path = ResetTransportRoutePath(GetMap(), start, end);
    if (m_storage && !m_storage->GetTransportPaths().empty())
        Trip(GetContext(), start, end, *m_storage->GetTransportPaths().front()).AddToRoutePath(*path);

    ShowTransportRoutePoints(criteria);
    GetMap().ShowRoute(path, false);
}

void DirectoryTransport::RestoreCarRoute(const ComPtr<ICriteriaSet>& criteria) {
    VeskRouting::CarRoutingEngine* router = GetCity().GetCarRouter();
    if (!router)
        return;

    // The callouts take their marks off the route that they belong to.
    GetCarRouteInfoCards().ClearCards();

    const RouteCriteria reader(criteria);
    ShowCarRoutePoints(criteria);
    ApplyRouteSettings(GetCity(), reader, *router);
    SetCarRouteFromCriteria(criteria, *router);
    ApplyRoutePriorities(reader, *router);

    if (const VeskRouting::DirectionsPtr route = m_storage ? m_storage->GetCarRoute() : nullptr)
        router->SetRoute(route);
    else
        router->BuildStopsOnlyRoute();
    GetMap().ShowRoute(ResetCarRoutePath(GetMap(), *router), false);
}

bool DirectoryTransport::HandleLink(std::wstring_view link, bool highlighted) {
    MapObjectInfoActions& actions = GetContext().GetMapObjectInfoActions();
    if (link.starts_with(kStationLink)) {
        actions.ShowStation(NumberOfLink(link, kStationLink), true);
        return true;
    }
    if (link.starts_with(kLineLink)) {
        if (const std::uint32_t route = NumberOfLink(link, kLineLink))
            actions.ShowTransportRoute(route, highlighted, true);
        return true;
    }
    if (link.starts_with(CarRouteInfoCardsController::kLinkPrefix)) {
        GetCarRouteInfoCards().OnPartCardLink(link.substr(CarRouteInfoCardsController::kLinkPrefix.size()));
        return true;
    }
    return false;
}

HRESULT DirectoryTransport::HandleAlternativeLink(std::wstring_view link) {
    constexpr std::wstring_view kPrefix = RouteStopList::kSearchAlternateLink;
    if (!link.starts_with(kPrefix))
        return HandleLink(link, false) ? S_OK : S_FALSE;
    if (!GetCity().HasRoadNetwork())
        return E_NOTIMPL;

    RouteSearchState& search = GetContext().GetRouteSearchState();
    search.GetStopList().SetTransportType(std::wstring(link.substr(kPrefix.size())));
    search.RunRouteSearch();
    return S_OK;
}

ComPtr<Private::IDirectoryInternal> CreateDirectoryTransport(BaseViewThreadContext& context) {
    return MakeObject<DirectoryTransport>(context);
}
