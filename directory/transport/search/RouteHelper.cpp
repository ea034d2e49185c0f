#include "directory/transport/search/RouteHelper.h"

#include "directory/transport/cells/RouteNotices.h"
#include "directory/transport/search/TripRules.h"
#include "map/ui/MapView.h"

RouteHelper::RouteHelper(DirectoryTransport& directory, RouteCriteria criteria, RouteStorage storage)
    : m_directory(directory), m_criteria(std::move(criteria)), m_storage(std::move(storage)),
      m_start(ReadRoutePoint(m_criteria.GetHelper(), RoutePointRole::Start)),
      m_end(ReadRoutePoint(m_criteria.GetHelper(), RoutePointRole::End)) {}

CellControllers RouteHelper::Run() {
    CellControllers cells;
    if (Search())
        HandleRouteResult(cells, MakeCells(cells));
    else if (HasBothPoints())
        HandleRouteResult(cells, RouteResult::NotFound);
    else
        cells.push_back(MakeIncompleteRouteCell());

    m_directory.GetMap().ShowRoute(MakeRoutePath(), false);
    return cells;
}

ComPtr<VeskCore::IDirectoryViewCellController> RouteHelper::MakeIncompleteRouteCell() const {
    if (!m_start.position && !m_end.position)
        return CreateTransportInitialCell();
    if (m_start.position)
        return CreateNeedSecondPointCell(m_directory, m_start.title, RoutePointRole::End);
    return CreateNeedSecondPointCell(m_directory, m_end.title, RoutePointRole::Start);
}

void RouteHelper::HandleRouteResult(CellControllers& cells, RouteResult result) const {
    if (result == RouteResult::NotFound)
        cells.push_back(CreateRouteNotFoundCell(m_directory, m_criteria.ReadVehicleType()));
    if (result == RouteResult::WalkIsBetter)
        cells.push_back(CreateTryWalkCell(m_directory, m_criteria.ReadVehicleType(), m_start.name, m_end.name,
                                          GetMetresPerMapUnit(m_directory.GetCity()) * GetStraightDistance()));
}
