#include "routing/car/solver/WaveDestination.h"

#include <algorithm>

namespace VeskRouting {

WaveDestination::WaveDestination(LegStates& states, const INetworkLinkedPoint& point, std::span<const int> roadEdges)
    : m_states(states) {
    for (const int index : roadEdges) {
        const NetworkEdge& edge = states.Network().GetEdge(index);
        const bool isForward = edge.direction == kForward;
        const bool needsUTurn = point.GetEdge(isForward) == kNoEdge;
        if (!states.Network().IsEdgeUsable(index) || (needsUTurn && edge.turn_to != point.GetEdge(!isForward)))
            continue;
        const double fraction = isForward ? point.GetPosition() : 1 - point.GetPosition();
        const Costs whole = states.EdgeCosts(index);
        const Costs part{static_cast<std::uint32_t>(whole.length * fraction),
                         static_cast<std::uint32_t>(whole.time * fraction)};
        m_approaches.push_back({index, part, edge.direction, needsUTurn});
    }
}

std::vector<Terminal> WaveDestination::GetGoals() const {
    std::vector<Terminal> goals;
    for (const Approach& approach : m_approaches)
        goals.push_back({approach.edge, approach.costs[m_states.GetMetric()]});
    return goals;
}

void WaveDestination::Offer(int edge, StateId from) {
    const auto approach = std::ranges::find(m_approaches, edge, &Approach::edge);
    if (approach == m_approaches.end())
        return;
    const StateId arrival = m_states.Add({.costs = m_states[from].costs + approach->costs,
                                          .edge = edge,
                                          .parent = from,
                                          .direction = approach->direction,
                                          .endUTurn = approach->needsUTurn});
    m_states.KeepCheaper(m_arrivals.Facing((approach->direction == kForward) != approach->needsUTurn), arrival);
}

} // namespace VeskRouting
