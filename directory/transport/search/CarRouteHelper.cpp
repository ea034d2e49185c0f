#include "directory/transport/search/CarRouteHelper.h"

#include "core/Exceptions.h"
#include "directory/transport/car/CarRouteCellsMaker.h"
#include "directory/transport/car/CarRoutePoints.h"
#include "map/ui/MapView.h"
#include "map/ui/RouteStopList.h"
#include "map/ui/routes/CarRoutePath.h"
#include "map/ui/routes/CarTransportTypes.h"
#include "platform/objects/VariantTime.h"
#include "platform/sync/Time.h"

using namespace VeskRouting;
using VeskHidden::IRouteSettingsPriv;

namespace {

constexpr int kStartAndFinish = 2;
constexpr int kFirstYear = 1900;

/// An automation date, to the minute; 0 is now.
std::tm MakeDepartureTime(DATE date) {
    SYSTEMTIME time{};
    if (date == 0)
        GetLocalTime(&time);
    else if (!VariantTimeToSystemTime(date, &time))
        throw Tesvil::exception("invalid departure time");

    std::tm departure{};
    departure.tm_year = time.wYear - kFirstYear;
    departure.tm_mon = time.wMonth - 1;
    departure.tm_mday = time.wDay;
    departure.tm_hour = time.wHour;
    departure.tm_min = time.wMinute;
    departure.tm_sec = date == 0 ? time.wSecond : 0;
    departure.tm_isdst = -1;
    // Fills in the day of the week.
    std::mktime(&departure);
    return departure;
}

int CountStops(const IDrivingDirection& route) {
    int count = 0;
    route.ForEach([&](const DirectionItemPtr& item) { count += item->GetFirstItemKind() == kStopItem; });
    return count;
}

} // namespace

CarRouteHelper::CarRouteHelper(DirectoryTransport& directory, RouteCriteria criteria, RouteStorage storage,
                               CarRoutingEngine& router)
    : RouteHelper(directory, std::move(criteria), std::move(storage)), m_router(router) {}

bool CarRouteHelper::Search() {
    m_router.ResetRoutePoints();
    ApplyRouteSettings(m_directory.GetCity(), m_criteria, m_router);

    bool areAllSet = SetPoint(m_start, RoutePointRole::Start);
    for (int index = 0, count = m_criteria.ReadMiddleStopCount(); index < count; ++index) {
        const RoutePointCriteria stop = ReadRoutePoint(m_criteria.GetHelper(), RoutePointRole::Middle, index);
        if (stop.title.empty())
            continue;
        if (!stop.position)
            throw Tesvil::exception("null pointer");
        areAllSet &= SetPoint(stop, RoutePointRole::Middle);
    }
    areAllSet &= SetPoint(m_end, RoutePointRole::End);

    ApplyRoutePriorities(m_criteria, m_router);
    m_router.BuildStopsOnlyRoute();
    return areAllSet && HasBothPoints();
}

bool CarRouteHelper::SetPoint(const RoutePointCriteria& point, RoutePointRole role) const {
    return !point.position || SetCarRoutePoint(m_router, *point.position, point.title, point.stopId, role);
}

RouteResult CarRouteHelper::MakeCells(CellControllers& cells) {
    const RouteResult result = Calculate();
    if (result != RouteResult::Found)
        m_router.BuildStopsOnlyRoute();
    m_storage->SetCarRoute(m_router.GetRoute());

    if (result == RouteResult::Found &&
        !DirectoryTransport::CarRouteCellsMaker(m_directory, cells, m_storage).MakeCells())
        return RouteResult::NotFound;
    return result;
}

RouteResult CarRouteHelper::Calculate() const {
    if (!m_router.Calculate())
        return RouteResult::NotFound;
    return IsWalkBetter() ? RouteResult::WalkIsBetter : RouteResult::Found;
}

/// It is when the ways to the road and from it are longer than both the drive and the straight way.
bool CarRouteHelper::IsWalkBetter() const {
    const DirectionsPtr route = m_router.GetRoute();
    LinkedPoints points;
    if (CountStops(*route) > kStartAndFinish || !m_router.CollectLinkedPoints(points))
        return false;

    const double onFoot = std::trunc(jqMap::PointDistance(*m_start.position, points.front()->GetLinkPoint()) +
                                     jqMap::PointDistance(*m_end.position, points.back()->GetLinkPoint()));
    return route->GetTotal(kMetricLength) < onFoot && onFoot > GetStraightDistance();
}

std::shared_ptr<IRoutePath> CarRouteHelper::MakeRoutePath() {
    return ResetCarRoutePath(m_directory.GetMap(), m_router);
}

void ApplyRouteSettings(City& city, const RouteCriteria& criteria, CarRoutingEngine& router) {
    const auto settings = criteria.ReadRouteSettings();
    if (settings) {
        const bool isFastest = Ask(settings, &IRouteSettingsPriv::GetRouteOption) == RouteStopList::kFastestRoute;
        router.SetMetric(isFastest ? kMetricTime : kMetricLength);
    }
    router.SetDepartureTime(MakeDepartureTime(settings ? Ask(settings, &IRouteSettingsPriv::GetRouteTime) : 0));
    router.SetTransportType(FindCarTransportType(city, criteria.ReadVehicleType()));
}

void ApplyRoutePriorities(const RouteCriteria& criteria, CarRoutingEngine& router) {
    if (const auto settings = criteria.ReadRouteSettings())
        if (const auto list = Ask(settings, &IRouteSettingsPriv::GetPriorities).As<Private::IRoutePrioritiesInternal>())
            router.SetPriorities(list->GetPriorities());
    router.UpdatePriorityStops();
}

std::shared_ptr<IRoutePath> ResetCarRoutePath(MapView& map, CarRoutingEngine& router) {
    const auto path = map.GetCarRoutePath(true, true);
    path->SetDirections(router.GetRoute());
    path->SetPriorities(router.GetPriorities(false));
    return path;
}
