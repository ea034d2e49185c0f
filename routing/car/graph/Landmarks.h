#pragma once

#include "routing/car/graph/Corridor.h"
#include "routing/car/graph/RoadGraph.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <vector>

namespace VeskRouting {

/// Lower bounds on the cost between two vertices, from their distances to a few far-off ones: the way from A to B
/// costs at least the difference of their distances to any landmark.
///
/// The distances are sums of the rounded costs that the edges have at their top speeds, in both directions and with
/// every turn allowed. So the bounds hold at any departure time, rounding included.
class Landmarks {
    using Distance = std::int16_t;
    static constexpr int kLanes = 8;
    static constexpr int kGroups = 4;
    static constexpr int kCount = kLanes * kGroups;
    /// The compiler's vector type: one instruction handles a group of landmarks.
    using Group = Distance __attribute__((vector_size(kLanes * sizeof(Distance))));

    /// From all landmarks, in units of 2^m_shift. One cache line.
    struct alignas(sizeof(Group) * kGroups) Distances {
        Group groups[kGroups]{};
    };

public:
    /// Between which distances from each landmark the goals of a search lie.
    struct Target {
        Distances nearest;
        Distances farthest;
    };

    /// Places no landmark yet. The graph must outlive this.
    Landmarks(const RoadGraph& graph, const NetworkSchema& schema, Metric metric, int transportType);

    /// Measures a few more landmarks, as long as there are any. Called once for each search, this spreads the work
    /// so that no route waits for all of it.
    void Refine();

    Target TargetOf(const std::vector<Terminal>& goals) const;

    /// Never more than the cheapest way from the vertex to one of the goals.
    std::uint64_t Estimate(int vertex, const Target& target) const {
        const Distances& own = m_distances[vertex];
        Group best{};
        for (int group = 0; group < kGroups; ++group) {
            best = Max(best, Max(target.nearest.groups[group] - own.groups[group],
                                 own.groups[group] - target.farthest.groups[group]));
        }
        best = Max(best, __builtin_shufflevector(best, best, 4, 5, 6, 7, 0, 1, 2, 3));
        best = Max(best, __builtin_shufflevector(best, best, 2, 3, 0, 1, 4, 5, 6, 7));
        // Two distances that were cut to whole units may differ by one unit more than they did before.
        const int units = std::max(best[0], best[1]) - (m_shift == 0 ? 0 : 1);
        return static_cast<std::uint64_t>(std::max(units, 0)) << m_shift;
    }

    /// The low bits of a cost that the estimates know nothing about.
    int Shift() const { return m_shift; }

private:
    struct Arc {
        int to;
        std::uint32_t cost;
    };

    static Group Max(Group a, Group b) { return a > b ? a : b; }

    void BuildArcs(const NetworkSchema& schema, Metric metric, int transportType);
    void FindMainland();
    std::vector<std::uint32_t> MeasureFrom(int source) const;
    void AddLandmark();

    const RoadGraph& m_graph;
    std::vector<Distances> m_distances;
    int m_shift = 0;
    int m_measured = 0;

    // Needed until the last landmark is measured.
    /// For each vertex, the distance to the nearest landmark or to the place where the choice began.
    std::vector<std::uint32_t> m_nearest;
    std::vector<std::uint32_t> m_firstArcs;
    std::vector<Arc> m_arcs;
};

} // namespace VeskRouting
