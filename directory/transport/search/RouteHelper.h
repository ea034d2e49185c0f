#pragma once

#include "directory/transport/DirectoryTransport.h"
#include "directory/transport/search/RouteCriteria.h"
#include "directory/transport/search/RoutePointCriteria.h"
#include "directory/transport/search/RouteResult.h"

class IRoutePath;

/// One search between the points of the criteria, by one kind of vehicle.
class RouteHelper {
public:
    virtual ~RouteHelper() = default;

    /// Searches, keeps what it finds in the storage, and shows it on the map. The cards are the route's, or else one
    /// that tells why there is none.
    CellControllers Run();

protected:
    RouteHelper(DirectoryTransport& directory, RouteCriteria criteria, RouteStorage storage);

    /// Takes the points. False when no route can be calculated from them.
    virtual bool Search() { return HasBothPoints(); }
    /// Appends only when it has found a route.
    virtual RouteResult MakeCells(CellControllers& cells) = 0;
    /// Without a route it has just the points.
    virtual std::shared_ptr<IRoutePath> MakeRoutePath() = 0;

    bool HasBothPoints() const { return m_start.position && m_end.position; }
    /// In map units. Needs both points.
    double GetStraightDistance() const { return jqMap::PointDistance(*m_start.position, *m_end.position); }
    BaseViewThreadContext& GetContext() const { return m_directory.GetContext(); }

    DirectoryTransport& m_directory;
    const RouteCriteria m_criteria;
    const RouteStorage m_storage;
    const RoutePointCriteria m_start;
    const RoutePointCriteria m_end;

private:
    ComPtr<VeskCore::IDirectoryViewCellController> MakeIncompleteRouteCell() const;
    void HandleRouteResult(CellControllers& cells, RouteResult result) const;
};
