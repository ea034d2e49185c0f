#include "routing/car/solver/LegStates.h"

namespace VeskRouting {
namespace {

std::uint32_t Advance(std::uint32_t cost, std::uint32_t edgeCost, double fraction) {
    return static_cast<std::uint32_t>(static_cast<std::uint64_t>(cost + edgeCost * fraction));
}

} // namespace

StateId LegStates::Add(const NetworkNode& state) {
    m_states.push_back(state);
    return static_cast<StateId>(m_states.size() - 1);
}

StateId LegStates::AddAfter(StateId parent, int edge, double fraction, bool startUTurn, bool endUTurn) {
    const Costs before = m_states[parent].costs;
    const Costs whole = EdgeCosts(edge);
    return Add({.costs = {Advance(before.length, whole.length, fraction), Advance(before.time, whole.time, fraction)},
                .edge = edge,
                .parent = parent,
                .direction = m_network.GetEdge(edge).direction,
                .startUTurn = startUTurn,
                .endUTurn = endUTurn});
}

void LegStates::KeepCheaper(StateId& best, StateId candidate) const {
    if (candidate != kNoState && (best == kNoState || CostOf(candidate) < CostOf(best)))
        best = candidate;
}

Costs LegStates::EdgeCosts(int edge) const {
    return {static_cast<std::uint32_t>(m_network.GetEdgeCost(edge, kMetricLength)),
            static_cast<std::uint32_t>(m_network.GetEdgeCost(edge, kMetricTime))};
}

} // namespace VeskRouting
