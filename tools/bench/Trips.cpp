#include "city/City.h"
#include "core/text/Conversion.h"
#include "routing/transport/JqdatNetworkShell.h"
#include "routing/transport/Router.h"
#include "tools/bench/Benchmark.h"
#include "tools/bench/BoostGraph.h"

#include <cstdio>
#include <random>

namespace Bench {
namespace {

using namespace CityTransport;
using Network::Jqdat::JqdatNetworkShell;

constexpr int kTrips = 1000;
constexpr int kOpenings = 5;
constexpr std::uint32_t kNoWay = UINT32_MAX;

/// Boost.Graph's Dijkstra over the same rides and crossings, made beforehand and not timed. A stop point is two
/// vertices, for arriving and for leaving, so that no crossing follows another. It finds only the quickest way.
class BoostRouter {
public:
    explicit BoostRouter(const JqdatNetworkShell& network) : m_graph(MakeGraph(network)) {}

    std::uint32_t Search(const std::vector<std::uint32_t>& from, const std::vector<std::uint32_t>& to) const {
        std::vector<std::uint32_t> times(num_vertices(m_graph), kNoWay), predecessors(times.size()), seeds;
        std::vector<boost::default_color_type> colours(times.size());
        for (const std::uint32_t stop : from)
            times[seeds.emplace_back(Arrival(stop))] = 0;
        try {
            boost::dijkstra_shortest_paths_no_init(m_graph, seeds.begin(), seeds.end(), MapOver(predecessors),
                                                   MapOver(times), get(&Arc::seconds, m_graph),
                                                   get(boost::vertex_index, m_graph), std::less<>(),
                                                   std::plus<std::uint32_t>(), 0u, StopAt{{}, to}, MapOver(colours));
        } catch (const Reached& target) {
            return times[target.vertex];
        }
        return kNoWay;
    }

private:
    struct Arc {
        std::uint32_t seconds;
    };
    using Graph = boost::compressed_sparse_row_graph<boost::directedS, boost::no_property, Arc, boost::no_property,
                                                     std::uint32_t, std::uint32_t>;

    struct Reached {
        std::uint32_t vertex;
    };

    struct StopAt : boost::default_dijkstra_visitor {
        void examine_vertex(std::uint32_t vertex, const Graph&) const {
            if (std::ranges::count(stops, vertex / 2) != 0)
                throw Reached{vertex};
        }

        const std::vector<std::uint32_t>& stops;
    };

    static std::uint32_t Arrival(std::uint32_t stop) { return 2 * stop; }
    static std::uint32_t Departure(std::uint32_t stop) { return 2 * stop + 1; }

    static Graph MakeGraph(const JqdatNetworkShell& network) {
        std::vector<std::pair<std::uint32_t, std::uint32_t>> ends;
        std::vector<Arc> arcs;
        const auto add = [&](std::uint32_t from, std::uint32_t to, std::uint32_t seconds) {
            ends.emplace_back(from, to);
            arcs.push_back({seconds});
        };
        for (std::uint32_t stop = 1; stop <= network.GetStopCount(); ++stop) {
            add(Arrival(stop), Departure(stop), 0);
            for (const auto& crossing : network.GetCrossings(stop))
                add(Arrival(stop), Departure(crossing.to), crossing.seconds);
            for (const auto& ride : network.GetRides(stop))
                add(Departure(stop), Arrival(ride.to), ride.seconds);
        }
        return {boost::edges_are_sorted, ends.begin(), ends.end(), arcs.begin(), Arrival(network.GetStopCount() + 1)};
    }

    Graph m_graph;
};

std::uint32_t QuickestTotal(const Routing::Router& router, Network::Handle from, Network::Handle to) {
    const auto path = router.FindRoutes({{from, 0}}, {{to, 0}})->Next();
    return path ? path->weight.total : kNoWay;
}

std::shared_ptr<JqdatNetworkShell> MeasureFirstTrip(const City& city) {
    Samples first;
    std::shared_ptr<JqdatNetworkShell> network;
    double megabytes = 0;
    for (int opening = 0; opening < kOpenings; ++opening) {
        network.reset();
        ::City opened(AnsiToWide(city.path));
        const double before = HeapMegabytes();
        first.Measure([&] {
            network = std::make_shared<JqdatNetworkShell>(opened.GetDataFile());
            QuickestTotal(Routing::Router(network), network->GetStation(1),
                          network->GetStation(network->GetStopCount()));
        });
        megabytes = HeapMegabytes() - before;
    }
    Report("the first trip, with loading", first, 200);
    std::printf("  the network (aim: 20 MB): %.1f MB\n", megabytes);
    return network;
}

void MeasureTrips(const City& city) {
    const auto network = MeasureFirstTrip(city);
    const Routing::Router router(network);
    const BoostRouter rival(*network);

    std::mt19937 random;
    Samples ours, theirs;
    for (int trip = 0; trip < kTrips; ++trip) {
        const auto anyStation = [&] { return network->GetStation(1 + random() % network->GetStopCount()); };
        const Network::Handle from = anyStation(), to = anyStation();
        std::uint32_t ourTotal = 0, theirTotal = 0;
        ours.Measure([&] { ourTotal = QuickestTotal(router, from, to); });
        theirs.Measure([&] { theirTotal = rival.Search(network->GetStops(from), network->GetStops(to)); });
        if (ourTotal != theirTotal)
            throw std::runtime_error("the totals of a trip differ");
    }
    Report("a trip", ours, "Boost.Graph", theirs, 10);
}

const Benchmark kTransportTrips("trips", MeasureTrips);

} // namespace
} // namespace Bench
