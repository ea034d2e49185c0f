#pragma once

#include "directory/transport/search/RouteHelper.h"

class PublicTransportRoutePath;

/// The search by public transport. It passes over the stops in between.
class TransportRouteHelper final : public RouteHelper {
public:
    TransportRouteHelper(DirectoryTransport& directory, RouteCriteria criteria, RouteStorage storage);

private:
    RouteResult MakeCells(CellControllers& cells) override;
    std::shared_ptr<IRoutePath> MakeRoutePath() override;

    void MarkMiddleStopsUsed() const;
    void AppendCells(CellControllers& cells, const TransportPaths& paths) const;
};

/// The map's path for public transport, with nothing in it but those of the ends that have a position.
std::shared_ptr<PublicTransportRoutePath> ResetTransportRoutePath(MapView& map, const RoutePointCriteria& start,
                                                                  const RoutePointCriteria& end);
