#pragma once

#include "directory/transport/search/RouteHelper.h"

class City;

namespace VeskRouting {
class CarRoutingEngine;
}

/// The search by car. It leaves its points, settings and route in the view's router.
class CarRouteHelper final : public RouteHelper {
public:
    CarRouteHelper(DirectoryTransport& directory, RouteCriteria criteria, RouteStorage storage,
                   VeskRouting::CarRoutingEngine& router);

private:
    bool Search() override;
    RouteResult MakeCells(CellControllers& cells) override;
    std::shared_ptr<IRoutePath> MakeRoutePath() override;

    /// False when the router refuses it. One without a position is passed over.
    bool SetPoint(const RoutePointCriteria& point, RoutePointRole role) const;
    RouteResult Calculate() const;
    bool IsWalkBetter() const;

    VeskRouting::CarRoutingEngine& m_router;
};

/// The vehicle, the time of departure, and whether the fastest or the shortest route is wanted. Without settings among
/// the criteria the departure is now, and the last of these stays as it was. Throws for a time that is no date.
void ApplyRouteSettings(City& city, const RouteCriteria& criteria, VeskRouting::CarRoutingEngine& router);
/// The via points of the criteria, if they bring a list of them. The router must have its route points.
void ApplyRoutePriorities(const RouteCriteria& criteria, VeskRouting::CarRoutingEngine& router);

/// The map's path for cars, with the router's route and via points.
std::shared_ptr<IRoutePath> ResetCarRoutePath(MapView& map, VeskRouting::CarRoutingEngine& router);
