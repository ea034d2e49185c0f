#pragma once

#include "routing/car/solver/WaveDestination.h"

#include <cstdint>
#include <functional>
#include <queue>
#include <utility>
#include <vector>

namespace VeskRouting {

/// A Dijkstra wave from one point to the next, in which equal costs are expanded in the order of their arrival. It
/// runs only within the corridor of the cheapest ways, and picks the same one of them as it would in the open network.
class WaveFront {
public:
    WaveFront(LegStates& states, WaveDestination& destination) : m_states(states), m_destination(destination) {}

    /// Leaves the point in both directions from a state that stands there, as far as the road is open.
    void Seed(const INetworkLinkedPoint& point, StateId standing);
    const std::vector<Terminal>& GetStarts() const { return m_starts; }

    void Confine(Corridor corridor);
    /// Expands the cheapest state. True while work remains.
    bool Step();

private:
    using Entry = std::pair<std::uint32_t, StateId>;

    void Enqueue(StateId state) { m_queue.emplace(m_states.CostOf(state), state); }

    LegStates& m_states;
    WaveDestination& m_destination;
    std::vector<Terminal> m_starts;
    Corridor m_corridor;
    /// For each turn of the corridor.
    std::vector<bool> m_isTaken;
    std::priority_queue<Entry, std::vector<Entry>, std::greater<>> m_queue;
};

} // namespace VeskRouting
