#pragma once

#include "routing/car/graph/Corridor.h"
#include "routing/car/graph/Landmarks.h"
#include "routing/car/graph/RadixQueue.h"
#include "routing/car/graph/RoadGraph.h"

#include <cstdint>
#include <map>
#include <utility>
#include <vector>

namespace VeskRouting {

class WorkingNetwork;

/// Finds all cheapest ways by a search from edge to edge that landmarks steer toward the goal (A*). The answer does not
/// depend on how good the landmarks are; only the time does. For one thread at a time.
class CorridorSearch {
public:
    /// The schema must outlive this.
    explicit CorridorSearch(const NetworkSchema& schema);

    /// When the task's check ends the search early, the corridor holds the best ways known by then. One without goals
    /// only prepares the next searches with such settings.
    Corridor Find(const WorkingNetwork& network, const CorridorTask& task);

private:
    class Run;

    /// The vehicle is at the end of the edge.
    struct State {
        int edge;
        std::uint32_t cost;
    };

    const NetworkSchema& m_schema;
    RoadGraph m_graph;
    /// By metric and transport type.
    std::map<std::pair<Metric, int>, Landmarks> m_landmarks;

    /// For each edge the lowest cost at its start, below the stamp of the search that found it. Stamps count down, so
    /// whatever an earlier search left is worse than any new label, and nothing needs clearing.
    std::vector<std::uint64_t> m_labels;
    std::uint32_t m_stamp = 0;
    /// The stamp of the last search whose corridor the edge belonged to.
    std::vector<std::uint32_t> m_traced;
    RadixQueue<State> m_queue;
};

} // namespace VeskRouting
