#pragma once

#include "data/format/data_file_options.h"
#include "routing/car/directions/IDrivingDirection.h"
#include "routing/car/network/INetwork.h"
#include "routing/car/route/IRoutePriorities.h"

#include <ctime>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace jqMap {
class IJQMapProject;
namespace jqcmp {
class JQDBTable;
}
} // namespace jqMap

namespace VeskData {
class vesk_data_file;
}

namespace VeskRouting {

class NetworkManager;

/// The car router of one city: the route that the user is putting together, its settings and its directions.
/// For the UI thread. README.md in this folder tells how a route is found.
///
/// Whatever links a point throws when the roads are damaged; a calculation shows the error instead and fails.
class CarRoutingEngine {
public:
    using ErrorHandler = std::function<void(const std::wstring& message)>;

    /// The data file and the layer must outlive the engine. Throws without a layer.
    CarRoutingEngine(int yAxis, VeskData::vesk_data_file& dataFile, jqMap::jqcmp::JQDBTable* roadLayer);
    /// Over the project's layer "UMLRROAD".
    CarRoutingEngine(VeskData::vesk_data_file& dataFile, jqMap::IJQMapProject& project);
    ~CarRoutingEngine();

    NetworkManager& GetNetworkManager() { return *m_manager; }
    /// For a caller without windows: takes the place of the message box.
    void SetErrorHandler(ErrorHandler handler) { m_showError = std::move(handler); }

    // The settings: at first the length, the city's first transport type, and now. Changing them alone does not make
    // the route be calculated again, so set them before the points.
    void SetMetric(Metric metric) { m_metric = metric; }
    /// Ignores an index that the city lacks.
    void SetTransportType(int index);
    void SetDepartureTime(const std::tm& localTime) { m_departure = localTime; }
    /// Null in a city without transport types.
    NetworkPtr GetWorkingNetwork();
    /// Makes the first route with such settings as quick as the next ones, without waiting for it. Changes no setting.
    void Prepare(Metric metric, int transportType);

    // The route points. One that is far from any open road stays unlinked, and then there is no route.
    void ResetRoutePoints();
    void SetStartPoint(tagGeoPoint point, const std::wstring& name, int tag);
    void SetFinishPoint(tagGeoPoint point, const std::wstring& name, int tag);
    /// Just before the finish.
    void InsertRoutePoint(tagGeoPoint point, const std::wstring& name, int tag);
    /// Moves the first point with the tag, which loses its name, and calculates; if that fails, the route lists only
    /// the points. Null, and nothing changes, for an unknown tag or without a working network.
    LinkedPointPtr MoveRoutePoint(tagGeoPoint point, int tag);
    /// Both are null far from any open road. A route point keeps to its side of the road and avoids link roads; a via
    /// point moves onto the road and is passed in either direction.
    LinkedPointPtr LinkPoint(tagGeoPoint point, int tag) { return Link(point, false, tag); }
    LinkedPointPtr LinkViaPoint(tagGeoPoint point) { return Link(point, true, kNoTag); }
    /// The place on a road where a via point would come to lie.
    bool FindNetworkPoint(tagGeoPoint point, tagGeoPoint& onRoad);
    /// Those that are linked; true when all are.
    bool CollectLinkedPoints(LinkedPoints& points) const;

    // The via points. SetPriorities, RemovePriority and UpdatePriorityStops ask for no new calculation.
    /// Takes a copy; null means none.
    void SetPriorities(const PrioritiesPtr& priorities);
    PrioritiesPtr GetPriorities(bool copy) const;
    LinkedPoints GetAllPriorities() const { return m_priorities->GetAllPriorities(); }
    void ClearPriorities();
    void RemovePriority(PriorityPosition position) { m_priorities->RemovePriority(position); }
    /// Gives the priorities a leg for each pair of route points; needed before any can be added.
    void UpdatePriorityStops();
    /// Both calculate the route through the point. Without `keep` the directions show it but the priorities stay as
    /// they were. Null when no route leads through it; the former route is then calculated again.
    LinkedPointPtr AddPriority(tagGeoPoint point, PriorityPosition position, bool keep);
    LinkedPointPtr MovePriority(tagGeoPoint point, PriorityPosition position, bool keep);

    /// Does nothing unless the points or the priorities have changed. After a failure the old directions stay.
    bool Calculate() { return Recalculate(); }
    bool Recalculate();
    /// Makes the directions list the route points only.
    void BuildStopsOnlyRoute();
    /// Null at first.
    DirectionsPtr GetRoute() const { return m_directions; }
    /// Takes back a route that GetRoute once gave for the points that are set now. Nothing is calculated.
    void SetRoute(DirectionsPtr directions) { m_directions = std::move(directions); }

private:
    struct RoutePointEntry {
        /// Null while the slot is empty.
        LinkedPointPtr linkedPoint;
        bool linked = false;
        int tag = 0;
    };

    LinkedPointPtr Link(tagGeoPoint point, bool isPriority, int tag);
    RoutePointEntry MakeEntry(tagGeoPoint point, const std::wstring& name, int tag);
    LinkedPointPtr LinkPriority(tagGeoPoint point);
    bool TryPriorities(bool keep, const std::function<void()>& undo);
    DirectionsPtr FindDirections();
    DirectionsPtr FindDirectionsOrShowError();

    int m_yAxis;
    VeskData::traffic_side m_trafficSide;
    std::unique_ptr<NetworkManager> m_manager;
    ErrorHandler m_showError;

    Metric m_metric = kMetricLength;
    int m_transportType = kNoTransportType;
    std::tm m_departure;

    std::vector<RoutePointEntry> m_points;
    PrioritiesPtr m_priorities;
    DirectionsPtr m_directions;
    bool m_isDirty = true;
};

} // namespace VeskRouting
