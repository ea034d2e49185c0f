#pragma once

#include "routing/car/CarRoutingEngine.h"
#include "routing/car/NetworkManager.h"
#include "routing/car/geometry/DirectionGeometry.h"
#include "routing/car/route/RouteItemIterator.h"
#include "routing/car/testing/DumpedRoads.h"

#include <algorithm>
#include <functional>
#include <limits>
#include <queue>
#include <random>

/// Seeded trips, and what they must cost. All inline, so that the benchmark can use it too.
namespace Reference {

constexpr std::uint64_t kNoWay = std::numeric_limits<std::uint32_t>::max();

/// Costs by edge: for the sources of a search at the start of the edge, for its targets from there on.
using EdgeCosts = std::map<int, std::uint64_t>;
using Search = std::function<std::uint64_t(const TurnGraph&, const EdgeCosts& sources, const EdgeCosts& targets)>;

/// Settles the whole graph.
inline std::uint64_t PlainDijkstra(const TurnGraph& graph, const EdgeCosts& sources, const EdgeCosts& targets) {
    using Entry = std::pair<std::uint64_t, int>;
    std::priority_queue<Entry, std::vector<Entry>, std::greater<>> queue;
    for (const auto& [edge, cost] : sources)
        queue.emplace(cost, edge);
    std::vector<std::uint64_t> settled(graph.edges.size(), kNoWay);
    while (!queue.empty()) {
        const auto [cost, edge] = queue.top();
        queue.pop();
        if (settled[edge] != kNoWay)
            continue;
        settled[edge] = cost;
        for (const int next : graph.edges[edge].next)
            queue.emplace(cost + graph.edges[edge].cost, next);
    }
    std::uint64_t best = kNoWay;
    for (const auto& [edge, rest] : targets)
        best = std::min(best, settled[edge] + rest);
    return best;
}

/// The cost on reaching `to`, for a vehicle that stands at `from` with `spent` behind it. It may turn round at both.
inline std::uint64_t CostOnArrival(const TurnGraph& graph, std::uint64_t spent,
                                   const VeskRouting::INetworkLinkedPoint& from,
                                   const VeskRouting::INetworkLinkedPoint& to, const Search& search) {
    std::uint64_t withinRoad = kNoWay;
    EdgeCosts sources;
    for (const int index : graph.openEdgesOfRoad.at(from.GetLinkId())) {
        const TurnGraph::Edge& edge = graph.edges[index];
        const auto after = [&](double fraction) { return static_cast<std::uint64_t>(spent + edge.cost * fraction); };
        const std::uint64_t atEnd = after(edge.isDirect ? 1 - from.GetPosition() : from.GetPosition());
        for (const int next : edge.next)
            sources[next] = std::min(atEnd, sources.contains(next) ? sources[next] : kNoWay);
        const double ahead = (to.GetPosition() - from.GetPosition()) * (edge.isDirect ? 1 : -1);
        if (from.GetLinkId() == to.GetLinkId() && ahead >= 0)
            withinRoad = std::min(withinRoad, after(ahead));
    }
    EdgeCosts targets;
    for (const int index : graph.openEdgesOfRoad.at(to.GetLinkId())) {
        const TurnGraph::Edge& edge = graph.edges[index];
        targets[index] =
            static_cast<std::uint64_t>(edge.cost * (edge.isDirect ? to.GetPosition() : 1 - to.GetPosition()));
    }
    return std::min(withinRoad, search(graph, sources, targets));
}

/// From the first point through the via points to the last.
inline std::uint64_t CheapestCost(const TurnGraph& graph, const VeskRouting::LinkedPoints& points,
                                  const Search& search = PlainDijkstra) {
    std::uint64_t cost = 0;
    for (std::size_t next = 1; next < points.size() && cost != kNoWay; ++next)
        cost = CostOnArrival(graph, cost, *points[next - 1], *points[next], search);
    return cost;
}

/// What is wrong with a route that should cost so much; empty when nothing is.
inline std::string FaultOf(const VeskRouting::RoutePtr& route, const TurnGraph& graph, VeskRouting::Metric metric,
                           std::uint64_t expected) {
    using namespace VeskRouting;
    if (const std::uint64_t cost = route ? route->GetTotal(metric) : kNoWay; cost != expected)
        return "it costs " + std::to_string(cost) + ", not " + std::to_string(expected);
    if (!route)
        return {};
    for (SegmentIterator segment(RouteBegin(route), RouteEnd(route)); segment.Get(); ++segment) {
        const TurnGraph::Edge& edge = graph.edges.at(segment->GetEdgeIndex());
        const std::string row = std::to_string(segment->GetEdgeIndex() + 1);
        if (!edge.isOpen)
            return "edge " + row + " is closed";
        const IRouteSegment* next = segment.Next().Get();
        if (next && (segment->GetToNode() == kNoNode ? next->GetMapObjectId() != segment->GetMapObjectId()
                                                     : std::ranges::count(edge.next, next->GetEdgeIndex()) == 0))
            return "the turn after edge " + row + " is not allowed";
    }
    return {};
}

inline std::tm Moment(const char* text) {
    std::tm time{};
    strptime(text, "%Y-%m-%d %H:%M", &time);
    return time;
}

/// Between them they meet every timed rule of the sample city.
inline std::vector<Settings> VariedSettings() {
    return {{true, 1, Moment("2011-11-28 08:30")},  {true, 1, Moment("2011-11-29 13:00")},
            {true, 1, Moment("2011-07-16 15:10")},  {true, 2, Moment("2011-11-30 23:30")},
            {true, 2, Moment("2011-08-03 17:45")},  {false, 1, Moment("2011-11-28 08:30")},
            {false, 1, Moment("2011-07-17 11:00")}, {false, 2, Moment("2011-12-01 02:00")}};
}

inline VeskRouting::Metric MetricOf(const Settings& settings) {
    return settings.isFastest ? VeskRouting::kMetricTime : VeskRouting::kMetricLength;
}

inline void Apply(const Settings& settings, VeskRouting::CarRoutingEngine& router) {
    router.SetMetric(MetricOf(settings));
    router.SetTransportType(settings.vehicle - 1);
    router.SetDepartureTime(settings.time);
}

/// A point within 15 metres of some road.
inline jqMap::tagGeoPoint RandomPlace(VeskRouting::NetworkManager& roads, std::mt19937& random) {
    constexpr int kReach = 1500;
    const jqMap::GeoComplex& line =
        *roads.GetEdgeGeometry(static_cast<int>(random() % roads.GetSchema()->Edges().size()));
    const double fraction = static_cast<double>(random()) / std::mt19937::max();
    const auto aside = [&] { return static_cast<int>(random() % (2 * kReach)) - kReach; };
    return jqMap::PointAdd(VeskRouting::PointAtFraction(line.GetPoints(), fraction, line.GetLength()).point,
                           {aside(), aside()});
}

/// Start, via points and finish, linked under the router's settings.
inline VeskRouting::LinkedPoints RandomTrip(VeskRouting::CarRoutingEngine& router, std::mt19937& random,
                                            std::size_t viaCount) {
    VeskRouting::LinkedPoints points;
    while (points.size() < viaCount + 2) {
        const jqMap::tagGeoPoint place = RandomPlace(router.GetNetworkManager(), random);
        const bool isVia = !points.empty() && points.size() <= viaCount;
        if (auto point = isVia ? router.LinkViaPoint(place) : router.LinkPoint(place, 0))
            points.push_back(point);
    }
    return points;
}

/// The via points of such a trip.
inline VeskRouting::PrioritiesPtr PrioritiesOf(const VeskRouting::LinkedPoints& trip) {
    auto priorities = VeskRouting::CreateRoutePriorities();
    priorities->UpdateStops({0, 1});
    for (std::size_t via = 0; via + 2 < trip.size(); ++via)
        priorities->InsertPriority({0, via}, trip[via + 1]);
    return priorities;
}

} // namespace Reference
