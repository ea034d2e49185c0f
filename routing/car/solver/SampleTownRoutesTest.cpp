#include "core/text/Conversion.h"
#include "data/file/vesk_data_file.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/engine/project/JQObjectFactory.h"
#include "routing/car/directions/DirectionsBuilder.h"
#include "routing/car/solver/DijkstraWaveSolver.h"
#include "routing/car/testing/ReferenceRoutes.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

namespace VeskRouting {
namespace {

using namespace Reference;

constexpr int kTripsPerSetting = 60;

class SampleTownRoutes : public testing::Test {
protected:
    SampleTownRoutes() {
        jqMap::JQObjectFactory factory(nullptr);
        m_project.OpenFromHandle(m_file.get_map_part(), factory);
        m_router.emplace(m_file, m_project);
    }

    RoutePtr Solve(const LinkedPoints& trip) {
        DijkstraWaveSolver solver(m_router->GetWorkingNetwork(), m_router->GetNetworkManager());
        return solver.Solve({trip.front(), trip.back()}, PrioritiesOf(trip).get());
    }

    VeskData::vesk_data_file m_file{AnsiToWide(Testing::SampleTownPath().string()), false};
    jqMap::JQMapProjectImpl m_project;
    std::optional<CarRoutingEngine> m_router;
    std::mt19937 m_random{7};
};

TEST_F(SampleTownRoutes, CostWhatAnIndependentDijkstraFinds) {
    const DumpedRoads roads(Testing::SampleTownDump());
    int found = 0;
    for (const Settings& settings : VariedSettings()) {
        Apply(settings, *m_router);
        const TurnGraph graph = roads.GraphFor(settings);
        for (int number = 0; number < kTripsPerSetting; ++number) {
            const LinkedPoints trip = RandomTrip(*m_router, m_random, number % 3);
            const RoutePtr route = Solve(trip);
            ASSERT_EQ(FaultOf(route, graph, MetricOf(settings), CheapestCost(graph, trip)), "") << number;
            if (!route)
                continue;
            ++found;
            const auto directions =
                BuildDrivingDirections({true, &m_router->GetNetworkManager(), m_router->GetWorkingNetwork()}, route);
            ASSERT_EQ(directions->GetTotal(kMetricLength), route->GetTotal(kMetricLength));
        }
    }
    EXPECT_GT(found, kTripsPerSetting * std::ssize(VariedSettings()) / 2);
}

/// The edges that an unguided wave, first come first served, drives from a point to the end of `lastEdge`.
std::vector<int> UnguidedWay(const INetwork& network, const INetworkLinkedPoint& start, int lastEdge) {
    const Metric metric = network.GetSolveData()->GetMetric();
    std::multimap<std::uint32_t, int> open;
    std::map<int, int> parents;
    const int own = std::max(start.GetEdge(true), start.GetEdge(false));
    const int other = network.GetEdge(own).turn_to;
    for (const bool isForward : {true, false}) {
        const int edge = start.GetEdge(isForward) == own ? own : other;
        if (!network.IsEdgeUsable(edge))
            continue;
        parents[edge] = kNoEdge;
        open.emplace(network.GetEdgeCost(edge, metric) * (isForward ? 1 - start.GetPosition() : start.GetPosition()),
                     edge);
    }
    for (auto state = open.begin(); state != open.end(); ++state) {
        const int edge = state->second;
        ForEachEdge(network.GetOutputEdgesAfter(network.GetEdge(edge).to, edge), [&](int next, const NetworkEdge&) {
            if (parents.emplace(next, edge).second)
                open.emplace(state->first + network.GetEdgeCost(next, metric), next);
        });
    }
    std::vector<int> way;
    for (int edge = lastEdge; edge != kNoEdge; edge = parents.at(edge))
        way.insert(way.begin(), edge);
    return way;
}

TEST_F(SampleTownRoutes, TakeTheWayOfAnUnguidedWaveAmongEqualOnes) {
    Apply(VariedSettings().front(), *m_router);
    for (int number = 0; number < kTripsPerSetting; ++number) {
        const LinkedPoints trip = RandomTrip(*m_router, m_random, 0);
        const RoutePtr route = Solve(trip);
        if (!route || trip.front()->GetLinkId() == trip.back()->GetLinkId())
            continue;
        std::vector<int> driven;
        for (SegmentIterator segment(RouteBegin(route), RouteEnd(route)); segment.Get(); ++segment)
            driven.push_back(segment->GetEdgeIndex());
        EXPECT_EQ(driven, UnguidedWay(*m_router->GetWorkingNetwork(), *trip.front(), driven.back())) << number;
    }
}

} // namespace
} // namespace VeskRouting
