#include "tools/samplecity/transport/TrafficRules.h"

#include "tools/samplecity/Sorting.h"
#include "tools/samplecity/geometry/Path.h"

namespace SampleCity {
namespace {

std::vector<Edge> MakeEdges(const std::vector<Road>& roads) {
    std::vector<Edge> edges;
    for (Index index = 0; index < roads.size(); ++index) {
        const Road& road = roads[index];
        double exact = 0;
        for (std::size_t i = 1; i < road.line.size(); ++i)
            exact += std::hypot(road.line[i].x - road.line[i - 1].x, road.line[i].y - road.line[i - 1].y);
        const auto length = static_cast<std::uint32_t>(std::ceil(exact));
        const Index first = edges.size();
        edges.push_back({index, true, road.from, road.to, length, road.oneWay ? kNone : first + 1});
        if (!road.oneWay)
            edges.push_back({index, false, road.to, road.from, length, first});
    }
    const auto moved = SortTracked(edges, [](const Edge& a, const Edge& b) { return a.from < b.from; });
    for (Edge& edge : edges) {
        if (edge.reverse != kNone)
            edge.reverse = moved[edge.reverse];
    }
    return edges;
}

/// A limit for one in so many roads of a class.
struct LimitRule {
    RoadClass roadClass;
    unsigned oneIn;
    std::uint32_t speed;
    Vehicle vehicle;
    Period period;
};

// Timed rules first.
constexpr LimitRule kLimitRules[] = {
    {RoadClass::Avenue, 5, 25, Vehicle::Any, Period::RushHours},
    {RoadClass::MainStreet, 61, 0, Vehicle::Any, Period::Summer},
    {RoadClass::Street, 47, 0, Vehicle::Any, Period::Weekend},
    {RoadClass::Street, 29, 0, Vehicle::Lorry, Period::Night},
    {RoadClass::Lane, 83, 0, Vehicle::Any, Period::OddDays},
    {RoadClass::Avenue, 10, 80, Vehicle::Car, Period::Always},
    {RoadClass::MainStreet, 13, 40, Vehicle::Any, Period::Always},
    {RoadClass::Lane, 37, 0, Vehicle::Lorry, Period::Always},
};

std::vector<SpeedLimit> MakeLimits(const std::vector<Road>& roads, const std::vector<Edge>& edges) {
    std::vector<unsigned> numberInClass;
    std::array<unsigned, static_cast<int>(RoadClass::Driveway) + 1> counts{};
    Index lastBridge = kNone;
    for (const Road& road : roads) {
        if (road.bridge)
            lastBridge = numberInClass.size();
        numberInClass.push_back(counts[static_cast<int>(road.roadClass)]++);
    }

    std::vector<SpeedLimit> limits;
    for (Index index = 0; index < edges.size(); ++index) {
        const Index road = edges[index].road;
        // This one is a drawbridge.
        if (road == lastBridge)
            limits.push_back({index, 0, Vehicle::Any, Period::Night});
        for (const LimitRule& rule : kLimitRules) {
            if (rule.roadClass == roads[road].roadClass && numberInClass[road] % rule.oneIn == rule.oneIn / 10 &&
                roads[road].kind == RoadKind::Plain && !roads[road].bridge)
                limits.push_back({index, rule.speed, rule.vehicle, rule.period});
        }
    }
    return limits;
}

/// The direction at the edge's start or end.
Vec DirectionOf(const City& city, const Edge& edge, bool atEnd) {
    const Line& line = city.roads[edge.road].line;
    const std::size_t last = atEnd == edge.direct ? line.size() - 1 : 1;
    return Unit(ToVec(line[last]) - ToVec(line[last - 1])) * (edge.direct ? 1 : -1);
}

/// Turning back is for dead ends; some left turns off the major roads are forbidden too.
std::vector<TurnBan> MakeBans(const City& city, const std::vector<Edge>& edges, Random& random) {
    constexpr TurnBan kLeftTurnBans[] = {{0, 0, Vehicle::Any, Period::Always},
                                         {0, 0, Vehicle::Any, Period::RushHours},
                                         {0, 0, Vehicle::Lorry, Period::Always}};
    const std::vector<Index> firstEdges = FirstEdges(edges);
    std::vector<TurnBan> bans;
    std::size_t leftTurns = 0;
    for (Index from = 0; from < edges.size(); ++from) {
        const Edge& edge = edges[from];
        const Index exits = firstEdges[edge.to + 1] - firstEdges[edge.to];
        const bool isMajor = city.roads[edge.road].roadClass <= RoadClass::MainStreet;
        for (Index to = firstEdges[edge.to]; to < firstEdges[edge.to + 1] && exits > 1; ++to) {
            if (to == edge.reverse) {
                bans.push_back({from, to});
            } else if (isMajor && exits > 3 &&
                       Cross(DirectionOf(city, edge, true), DirectionOf(city, edges[to], false)) < -0.7 &&
                       random.Chance(0.2)) {
                const TurnBan& ban = kLeftTurnBans[leftTurns++ % std::size(kLeftTurnBans)];
                bans.push_back({from, to, ban.vehicle, ban.period});
            }
        }
    }
    return bans;
}

std::vector<Maneuver> MakeManeuvers(const City& city, const std::vector<Edge>& edges) {
    std::vector<Maneuver> maneuvers;
    for (Index to = 0; to < edges.size(); ++to) {
        if (!city.roads[edges[to].road].bridge)
            continue;
        maneuvers.push_back({kNone, to, L"Поверните на мост"});
        for (Index from = 0; from < edges.size(); ++from) {
            if (edges[from].to == edges[to].from &&
                Dot(DirectionOf(city, edges[from], true), DirectionOf(city, edges[to], false)) > 0.8)
                maneuvers.push_back({from, to, L"Продолжайте движение прямо по мосту"});
        }
    }
    return maneuvers;
}

} // namespace

Traffic MakeTraffic(const City& city, Random& random) {
    Traffic traffic;
    traffic.edges = MakeEdges(city.roads);
    traffic.limits = MakeLimits(city.roads, traffic.edges);
    traffic.bans = MakeBans(city, traffic.edges, random);
    traffic.maneuvers = MakeManeuvers(city, traffic.edges);
    return traffic;
}

std::vector<Index> FirstEdges(const std::vector<Edge>& edges) {
    std::vector<Index> firstEdges;
    for (Index index = 0; index < edges.size(); ++index)
        firstEdges.resize(edges[index].from + 1, index);
    firstEdges.resize(std::max<std::size_t>(firstEdges.size(), std::ranges::max(edges, {}, &Edge::to).to + 1) + 1,
                      edges.size());
    return firstEdges;
}

} // namespace SampleCity
