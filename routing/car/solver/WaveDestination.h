#pragma once

#include "routing/car/graph/Corridor.h"
#include "routing/car/network/INetworkLinkedPoint.h"
#include "routing/car/solver/LegStates.h"

#include <span>
#include <vector>

namespace VeskRouting {

/// The point that a wave makes for, and the best ways in which it has been reached.
class WaveDestination {
public:
    /// `roadEdges` are all edges of the point's road.
    WaveDestination(LegStates& states, const INetworkLinkedPoint& point, std::span<const int> roadEdges);

    /// The open edges that lead to the point.
    std::vector<Terminal> GetGoals() const;

    /// The edge may be entered from that state. Among equal arrivals the first stays.
    void Offer(int edge, StateId from);
    Arrivals GetArrivals() const { return m_arrivals; }

private:
    struct Approach {
        int edge;
        /// From the start of the edge to the point.
        Costs costs;
        EdgeDirection direction;
        /// The point lies on the other side of the road.
        bool needsUTurn;
    };

    LegStates& m_states;
    std::vector<Approach> m_approaches;
    Arrivals m_arrivals;
};

} // namespace VeskRouting
