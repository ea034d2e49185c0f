#include "directory/transport/car/CarRoutePoints.h"

#include "api/util/ApiCall.h"
#include "api/util/values/CriteriaSet.h"
#include "map/ui/RouteStopList.h"

using VeskRouting::CarRoutingEngine;

namespace {

/// In the order of the route, and only those that have a position.
void ForEachRoutePoint(const ComPtr<VeskCore::ICriteriaSet>& criteria,
                       const std::function<void(RoutePointRole, const RoutePointCriteria&)>& visit) {
    const auto helper = VeskUtil::CreateDirectoryCriteriaHelper(criteria);
    const auto offer = [&](RoutePointRole role, int index) {
        const RoutePointCriteria point = ReadRoutePoint(helper, role, index);
        if (point.position)
            visit(role, point);
        return point.position.has_value();
    };

    offer(RoutePointRole::Start, -1);
    for (int index = 0; offer(RoutePointRole::Middle, index);)
        ++index;
    offer(RoutePointRole::End, -1);
}

void GiveToRouter(CarRoutingEngine& router, jqMap::tagGeoPoint position, const std::wstring& title, int stopId,
                  RoutePointRole role) {
    switch (role) {
    case RoutePointRole::Start: return router.SetStartPoint(position, title, stopId);
    case RoutePointRole::Middle: return router.InsertRoutePoint(position, title, stopId);
    case RoutePointRole::End: return router.SetFinishPoint(position, title, stopId);
    }
    throw std::invalid_argument("no role of a route point");
}

} // namespace

void SetCarRouteFromCriteria(const ComPtr<VeskCore::ICriteriaSet>& criteria, CarRoutingEngine& router) {
    router.ResetRoutePoints();
    ForEachRoutePoint(criteria, [&](RoutePointRole role, const RoutePointCriteria& point) {
        GiveToRouter(router, *point.position, point.title, static_cast<int>(point.stopId), role);
    });
}

void FillCarRouteStops(const ComPtr<VeskCore::ICriteriaSet>& criteria, RouteStopList& stops) {
    stops.Clear();
    ForEachRoutePoint(criteria, [&](RoutePointRole role, const RoutePointCriteria& point) {
        const RouteStopEntry entry = MakeRouteStopEntry(point);
        switch (role) {
        case RoutePointRole::Start: return stops.SetStart(entry);
        case RoutePointRole::Middle: return stops.InsertStop(entry);
        case RoutePointRole::End: return stops.SetFinish(entry);
        }
    });
}

bool SetCarRoutePoint(CarRoutingEngine& router, jqMap::tagGeoPoint position, const std::wstring& title, int stopId,
                      RoutePointRole role) {
    return SUCCEEDED(ApiCall([&] { GiveToRouter(router, position, title, stopId, role); }));
}
