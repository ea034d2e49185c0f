#include "routing/car/solver/WaveFront.h"

#include <algorithm>

namespace VeskRouting {

// Turn restrictions belong to junctions, so they do not forbid turning round at the point.
void WaveFront::Seed(const INetworkLinkedPoint& point, StateId standing) {
    const bool facesForward = m_states[standing].direction == kForward;
    for (const bool isForward : {true, false}) {
        const bool turnsRound = isForward != facesForward;
        const int ahead = point.GetEdge(facesForward);
        const int edge = turnsRound ? m_states.Opposite(ahead) : ahead;
        if (!m_states.Network().IsEdgeUsable(edge))
            continue;
        const double rest = isForward ? 1 - point.GetPosition() : point.GetPosition();
        const StateId state = m_states.AddAfter(standing, edge, rest, turnsRound);
        m_starts.push_back({edge, m_states.CostOf(state)});
        Enqueue(state);
    }
}

void WaveFront::Confine(Corridor corridor) {
    m_corridor = std::move(corridor);
    m_isTaken.assign(m_corridor.size(), false);
}

bool WaveFront::Step() {
    if (m_queue.empty())
        return false;
    const StateId state = m_queue.top().second;
    m_queue.pop();
    const int edge = m_states[state].edge;
    std::size_t turn = std::ranges::lower_bound(m_corridor, edge, {}, &Turn::from) - m_corridor.begin();
    for (; turn < m_corridor.size() && m_corridor[turn].from == edge && !m_isTaken[turn]; ++turn) {
        m_isTaken[turn] = true;
        m_destination.Offer(m_corridor[turn].to, state);
        Enqueue(m_states.AddAfter(state, m_corridor[turn].to, 1));
    }
    return !m_queue.empty();
}

} // namespace VeskRouting
