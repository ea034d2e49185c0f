#include "directory/transport/search/TransportRouteHelper.h"

#include "city/City.h"
#include "directory/transport/car/CarRouteCellsMaker.h"
#include "directory/transport/cells/CellCtlAdvert.h"
#include "directory/transport/search/FindRouteDlg.h"
#include "directory/transport/search/TripRules.h"
#include "directory/transport/trip/CityTransportCellController.h"
#include "map/ui/MapView.h"
#include "map/ui/routes/PublicTransportRoutePath.h"

namespace {

/// Of more ways only the first is expanded.
constexpr std::size_t kMostExpandedWays = 2;

} // namespace

TransportRouteHelper::TransportRouteHelper(DirectoryTransport& directory, RouteCriteria criteria, RouteStorage storage)
    : RouteHelper(directory, std::move(criteria), std::move(storage)) {
    MarkMiddleStopsUsed();
}

void TransportRouteHelper::MarkMiddleStopsUsed() const {
    for (int index = 0, count = m_criteria.ReadMiddleStopCount(); index < count; ++index)
        ReadRoutePoint(m_criteria.GetHelper(), RoutePointRole::Middle, index);
}

RouteResult TransportRouteHelper::MakeCells(CellControllers& cells) {
    if (!m_directory.GetCity().GetTransportNetwork())
        return RouteResult::NotFound;

    const TripRules rules(m_directory.GetCity(), GetStraightDistance());
    const auto startStops = rules.MakeTerminal(*m_start.position, m_start.station);
    const auto endStops = rules.MakeTerminal(*m_end.position, m_end.station);
    if (!startStops || !endStops)
        return RouteResult::NotFound;

    TransportPaths paths = FindPublicTransportRoutes(GetContext(), m_directory.GetRouteFinder(),
                                                     {*startStops, m_start.title}, {*endStops, m_end.title});
    const std::size_t found = paths.size();
    std::erase_if(paths, [&](const auto& path) { return !rules.IsKept(*path); });

    if (!paths.empty())
        AppendCells(cells, paths);
    m_storage->SetTransportPaths(paths);
    return rules.GetResult(found, paths.size());
}

void TransportRouteHelper::AppendCells(CellControllers& cells, const TransportPaths& paths) const {
    cells.push_back(CreateRouteDoCarSearchCell(m_directory));
    if (auto advert = CreateTransportAdvertCell(m_directory, TransportAdvertType::PublicTransport))
        cells.push_back(std::move(advert));
    m_directory.CountRouteSearch(false);

    for (const auto& path : paths) {
        const bool isFirst = path == paths.front();
        const bool isExpanded = isFirst || paths.size() <= kMostExpandedWays;
        cells.push_back(CityTransportCellController::Create(m_directory, Trip(GetContext(), m_start, m_end, *path),
                                                            isExpanded, isFirst));
    }
}

std::shared_ptr<IRoutePath> TransportRouteHelper::MakeRoutePath() {
    return ResetTransportRoutePath(m_directory.GetMap(), m_start, m_end);
}

std::shared_ptr<PublicTransportRoutePath> ResetTransportRoutePath(MapView& map, const RoutePointCriteria& start,
                                                                  const RoutePointCriteria& end) {
    const auto path = map.GetTransportRoutePath(true, true, true);
    if (start.position)
        path->SetPoint(0, *start.position);
    if (end.position)
        path->SetPoint(1, *end.position);
    return path;
}
