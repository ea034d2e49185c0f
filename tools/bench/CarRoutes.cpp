#include "city/City.h"
#include "core/text/Conversion.h"
#include "routing/car/solver/DijkstraWaveSolver.h"
#include "routing/car/testing/ReferenceRoutes.h"
#include "tools/bench/Benchmark.h"
#include "tools/bench/BoostGraph.h"

#include <cstdio>

namespace Bench {
namespace {

using namespace Reference;
using namespace VeskRouting;

constexpr std::size_t kTrips = 1000;
constexpr int kOneViaPointIn = 5;
constexpr int kOpenings = 5;
constexpr int kWarmUpTrips = 10;
constexpr unsigned kSeed = 2011;

/// Boost.Graph's Dijkstra over the edge-to-edge graph of one set of settings, made beforehand and not timed. It stops
/// as soon as the cost is certain, and keeps the predecessors from which a route could be read.
class BoostRouter {
public:
    explicit BoostRouter(const TurnGraph& turns)
        : m_graph(Compress(turns)), m_distances(turns.edges.size()), m_predecessors(turns.edges.size()),
          m_colours(turns.edges.size()) {}

    std::uint64_t Search(const EdgeCosts& sources, const EdgeCosts& targets) {
        std::ranges::fill(m_distances, kNoWay);
        std::ranges::fill(m_colours, boost::white_color);
        std::vector<Vertex> seeds;
        for (const auto& [edge, cost] : sources) {
            seeds.push_back(edge);
            m_distances[edge] = static_cast<Cost>(cost);
        }
        const Targets flatTargets(targets.begin(), targets.end());
        std::uint64_t best = kNoWay;
        try {
            boost::dijkstra_shortest_paths_no_init(
                m_graph, seeds.begin(), seeds.end(), MapOver(m_predecessors), MapOver(m_distances),
                get(&Arc::cost, m_graph), get(boost::vertex_index, m_graph), std::less<Cost>(), std::plus<Cost>(),
                Cost{0}, EarlyExit{{}, flatTargets, m_distances, best}, MapOver(m_colours));
        } catch (const Finished&) {
        }
        return best;
    }

private:
    using Vertex = std::uint32_t;
    using Cost = std::uint32_t;
    using Targets = std::vector<std::pair<Vertex, std::uint64_t>>;
    struct Arc {
        Cost cost;
    };
    using Graph = boost::compressed_sparse_row_graph<boost::directedS, boost::no_property, Arc, boost::no_property,
                                                     Vertex, std::uint32_t>;
    struct Finished {};

    struct EarlyExit : boost::default_dijkstra_visitor {
        void examine_vertex(Vertex vertex, const Graph&) const {
            if (distances[vertex] >= best)
                throw Finished();
            for (const auto& [target, rest] : targets) {
                if (target == vertex)
                    best = std::min(best, distances[vertex] + rest);
            }
        }

        const Targets& targets;
        const std::vector<Cost>& distances;
        std::uint64_t& best;
    };

    static Graph Compress(const TurnGraph& turns) {
        std::vector<std::pair<Vertex, Vertex>> ends;
        std::vector<Arc> arcs;
        for (Vertex edge = 0; edge < turns.edges.size(); ++edge) {
            for (const int next : turns.edges[edge].next) {
                ends.emplace_back(edge, next);
                arcs.push_back({turns.edges[edge].cost});
            }
        }
        return {boost::edges_are_sorted, ends.begin(), ends.end(), arcs.begin(),
                static_cast<Vertex>(turns.edges.size())};
    }

    Graph m_graph;
    std::vector<Cost> m_distances;
    std::vector<Vertex> m_predecessors;
    std::vector<boost::default_color_type> m_colours;
};

/// What the user waits for: linking the points, the search and the directions.
bool Drive(CarRoutingEngine& router, const LinkedPoints& trip) {
    router.SetStartPoint(trip.front()->GetSourcePoint(), {}, 0);
    router.SetFinishPoint(trip.back()->GetSourcePoint(), {}, 1);
    router.SetPriorities(PrioritiesOf(trip));
    return router.Calculate();
}

/// Every trip has a departure time of its own, so nothing that was prepared for another one helps.
RoutePtr Solve(CarRoutingEngine& router, std::tm departure, const LinkedPoints& trip) {
    static int trips = 0;
    departure.tm_sec = ++trips % 60;
    router.SetDepartureTime(departure);
    DijkstraWaveSolver solver(router.GetWorkingNetwork(), router.GetNetworkManager());
    return solver.Solve({trip.front(), trip.back()}, PrioritiesOf(trip).get());
}

struct Timings {
    Samples ours;
    Samples rival;
    Samples withDirections;
    int withoutWay = 0;
};

void Compare(CarRoutingEngine& router, const Settings& settings, const TurnGraph& graph,
             const std::vector<LinkedPoints>& trips, Timings& timings) {
    BoostRouter rival(graph);
    const Search searchWithRival = [&](auto&, auto& sources, auto& targets) { return rival.Search(sources, targets); };
    std::vector<RoutePtr> routes(trips.size());
    std::vector<std::uint64_t> rivalCosts(trips.size());
    for (int trip = 0; trip < kWarmUpTrips; ++trip)
        Solve(router, settings.time, trips[trip]);
    for (std::size_t trip = 0; trip < trips.size(); ++trip)
        timings.ours.Measure([&] { routes[trip] = Solve(router, settings.time, trips[trip]); });
    for (const LinkedPoints& trip : trips)
        timings.withDirections.Measure([&] { Drive(router, trip); });
    for (std::size_t trip = 0; trip < trips.size(); ++trip)
        timings.rival.Measure([&] { rivalCosts[trip] = CheapestCost(graph, trips[trip], searchWithRival); });

    for (std::size_t trip = 0; trip < trips.size(); ++trip) {
        const std::uint64_t cost = CheapestCost(graph, trips[trip]);
        if (rivalCosts[trip] != cost)
            throw std::runtime_error("the two Dijkstra searches disagree");
        if (const std::string fault = FaultOf(routes[trip], graph, MetricOf(settings), cost); !fault.empty())
            throw std::runtime_error("wrong route: " + fault);
        timings.withoutWay += cost == kNoWay;
    }
}

void MeasureFirstRoute(const City& city, const Settings& settings, const LinkedPoints& trip) {
    Samples first;
    Samples second;
    for (int opening = 0; opening < kOpenings; ++opening) {
        ::City opened(AnsiToWide(city.path));
        opened.GetMapProject();
        const auto drive = [&] {
            Apply(settings, *opened.GetCarRouter());
            Drive(*opened.GetCarRouter(), trip);
        };
        first.Measure(drive);
        second.Measure(drive);
    }
    Report("first route after opening, with directions", first, 30);
    Report("second route", second);
}

void MeasureCarRoutes(const City& city) {
    ::City opened(AnsiToWide(city.path));
    CarRoutingEngine& router = *opened.GetCarRouter();
    const DumpedRoads roads(city.dump);
    const std::vector<Settings> allSettings = VariedSettings();
    std::mt19937 random(kSeed);
    Timings timings;
    for (const Settings& settings : allSettings) {
        Apply(settings, router);
        std::vector<LinkedPoints> trips;
        while (trips.size() < kTrips / allSettings.size())
            trips.push_back(RandomTrip(router, random, trips.size() % kOneViaPointIn == 0 ? 1 : 0));
        Compare(router, settings, roads.GraphFor(settings), trips, timings);
    }
    std::printf("  %zu trips over %zu edges cost what an independent Dijkstra finds; %d of them have no way\n", kTrips,
                router.GetNetworkManager().GetSchema()->Edges().size(), timings.withoutWay);
    Report("route between linked points", timings.ours, "Boost.Graph Dijkstra, the cost only", timings.rival);
    Report("the same with linking and directions", timings.withDirections);
    Apply(allSettings.front(), router);
    MeasureFirstRoute(city, allSettings.front(), RandomTrip(router, random, 0));
}

const Benchmark kCarRoutes("routes", MeasureCarRoutes);

} // namespace
} // namespace Bench
