#pragma once

#include "routing/car/network/INetwork.h"

#include <cstdint>
#include <vector>

namespace VeskRouting {

/// A place in LegStates.
using StateId = int;
constexpr StateId kNoState = -1;

/// A state of the search: the vehicle has driven an edge, or a part of it, or stands at a point of the leg.
struct NetworkNode {
    /// From the start of the leg.
    Costs costs{};
    int edge = kNoEdge;
    StateId parent = kNoState;
    EdgeDirection direction = kNoDirection;
    /// It stands at a route point or a via point.
    bool isPoint = false;
    /// It turned round at the point before the edge, or at the point after it.
    bool startUTurn = false;
    bool endUTurn = false;
};

/// The best states at a point, by the direction in which the vehicle faces there.
struct Arrivals {
    StateId forward = kNoState;
    StateId backward = kNoState;

    StateId& Facing(bool isForward) { return isForward ? forward : backward; }
    bool IsEmpty() const { return forward == kNoState && backward == kNoState; }
};

/// All states of one leg, with the network that they lie in.
class LegStates {
public:
    LegStates(const INetwork& network, Metric metric) : m_network(network), m_metric(metric) {}

    const INetwork& Network() const { return m_network; }
    Metric GetMetric() const { return m_metric; }

    /// The reference is good until the next state is added.
    const NetworkNode& operator[](StateId state) const { return m_states[state]; }
    /// In the metric of the search.
    std::uint32_t CostOf(StateId state) const { return m_states[state].costs[m_metric]; }

    StateId Add(const NetworkNode& state);
    /// The state after that fraction of an edge; costs are truncated.
    StateId AddAfter(StateId parent, int edge, double fraction, bool startUTurn = false, bool endUTurn = false);
    /// The candidate takes the place only when it is strictly cheaper. Either may be kNoState.
    void KeepCheaper(StateId& best, StateId candidate) const;

    Costs EdgeCosts(int edge) const;
    /// The edge that runs the other way; kNoEdge for kNoEdge too.
    int Opposite(int edge) const { return m_network.GetEdge(edge).turn_to; }

private:
    const INetwork& m_network;
    Metric m_metric;
    std::vector<NetworkNode> m_states;
};

} // namespace VeskRouting
