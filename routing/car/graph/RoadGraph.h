#pragma once

#include "routing/car/network/NetworkRecords.h"

#include <cstdint>
#include <vector>

namespace VeskRouting {

class NetworkSchema;

/// The network in the flat form that searches run over. It holds nothing that depends on the settings.
/// Its vertices are the nodes that some edge leaves, numbered from 0.
class RoadGraph {
public:
    static constexpr int kNoVertex = -1;

    /// All that a search needs of an edge.
    struct alignas(32) Link {
        /// The edges that start where this one ends.
        int nextBegin = 0;
        int nextEnd = 0;
        /// One of them that nobody may ever turn into; as a rule, the way back.
        int bannedNext = kNoEdge;
        /// Whether the working network must be asked about the others.
        bool hasTurnRules = false;
        /// kNoVertex when nothing leads on.
        int head = kNoVertex;
        int road = kNoRoad;
        std::uint32_t length = 0;
        std::uint32_t speedProfile = 0;
    };

    /// Throws Tesvil::exception when the edges of a node are not stored together.
    explicit RoadGraph(const NetworkSchema& schema);

    const std::vector<Link>& Links() const { return m_links; }
    int VertexCount() const { return static_cast<int>(m_islands.size()); }
    int TailOf(int edge) const { return m_tails[edge]; }
    /// No way leads from a vertex to one of another island.
    int IslandOf(int vertex) const { return m_islands[vertex]; }

private:
    void AddLinks(const NetworkSchema& schema);
    void AddTurnRules(const std::vector<TurnRestriction>& rules);
    void FindIslands();

    std::vector<Link> m_links;
    std::vector<int> m_tails;
    std::vector<int> m_islands;
};

} // namespace VeskRouting
