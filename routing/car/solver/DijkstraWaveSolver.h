#pragma once

#include "routing/car/graph/Corridor.h"
#include "routing/car/network/INetwork.h"
#include "routing/car/route/IRoute.h"
#include "routing/car/route/IRoutePriorities.h"
#include "routing/car/solver/LegStates.h"

namespace VeskRouting {

class NetworkManager;

/// Finds the cheapest route in the metric of a working network. It keeps nothing from one call to the next.
class DijkstraWaveSolver {
public:
    /// The network is one of the manager's, which must outlive the solver.
    DijkstraWaveSolver(NetworkPtr network, NetworkManager& manager)
        : m_network(std::move(network)), m_manager(manager) {}
    DijkstraWaveSolver(const DijkstraWaveSolver&) = delete;
    DijkstraWaveSolver& operator=(const DijkstraWaveSolver&) = delete;

    /// Null when some leg cannot be driven. When the check ends a search, the best way known by then is taken.
    /// Throws Tesvil::exception without a working network and for damaged roads.
    RoutePtr Solve(const LinkedPoints& points, const IRoutePriorities* priorities = nullptr,
                   const ContinueCheck& mayContinue = {});

private:
    bool SolveLeg(const LinkedPointPtr& start, const LinkedPointPtr& end, const LinkedPoints& vias, IRoute& route,
                  const ContinueCheck& mayContinue);
    Arrivals RunWave(LegStates& states, const INetworkLinkedPoint& from, Arrivals standing,
                     const INetworkLinkedPoint& to, bool isLast, const ContinueCheck& mayContinue);
    void AssembleLeg(const LegStates& states, Arrivals arrivals, const LinkedPoints& points, IRoute& route) const;
    RouteItemPtr MakeSegment(const LegStates& states, StateId state, const INetworkLinkedPoint* startPoint,
                             const INetworkLinkedPoint* endPoint) const;

    NetworkPtr m_network;
    NetworkManager& m_manager;
};

} // namespace VeskRouting
