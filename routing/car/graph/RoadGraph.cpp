#include "routing/car/graph/RoadGraph.h"

#include "core/Exceptions.h"
#include "routing/car/network/NetworkSchema.h"

#include <algorithm>
#include <numeric>

namespace VeskRouting {
namespace {

std::vector<int> NumberTails(const NetworkSchema& schema) {
    const std::vector<NetworkEdge>& edges = schema.Edges();
    std::vector<int> tails;
    tails.reserve(edges.size());
    for (int vertex = 0; tails.size() < edges.size(); ++vertex) {
        const std::span<const int> leaving = schema.OutgoingEdges().Find(edges[tails.size()].from);
        if (leaving.back() - leaving.front() + 1 != std::ssize(leaving))
            throw Tesvil::exception("Network ERROR");
        tails.insert(tails.end(), leaving.size(), vertex);
    }
    return tails;
}

} // namespace

RoadGraph::RoadGraph(const NetworkSchema& schema) : m_tails(NumberTails(schema)) {
    AddLinks(schema);
    AddTurnRules(schema.TurnRestrictions());
    FindIslands();
}

void RoadGraph::AddLinks(const NetworkSchema& schema) {
    const std::vector<NetworkEdge>& edges = schema.Edges();
    m_links.reserve(edges.size());
    for (const NetworkEdge& edge : edges) {
        Link link{.road = edge.map_oid,
                  .length = edge.measures.length,
                  .speedProfile = schema.Profiles().ProfileOf(static_cast<int>(m_links.size()))};
        if (const std::span<const int> next = schema.OutgoingEdges().Find(edge.to); !next.empty()) {
            link.nextBegin = next.front();
            link.nextEnd = next.back() + 1;
            link.head = m_tails[next.front()];
        }
        m_links.push_back(link);
    }
}

void RoadGraph::AddTurnRules(const std::vector<TurnRestriction>& rules) {
    for (const TurnRestriction& rule : rules) {
        if (rule.from < 0 || rule.from >= std::ssize(m_links))
            continue;
        Link& link = m_links[rule.from];
        if (link.bannedNext == kNoEdge && rule.transport == kEveryTransport && rule.timeTable == kAlways)
            link.bannedNext = rule.to;
        else
            link.hasTurnRules = true;
    }
}

// Disjoint sets, each named after its lowest vertex.
void RoadGraph::FindIslands() {
    m_islands.resize(m_tails.empty() ? 0 : m_tails.back() + 1);
    std::iota(m_islands.begin(), m_islands.end(), 0);
    const auto rootOf = [this](int vertex) {
        while (m_islands[vertex] != vertex) {
            m_islands[vertex] = m_islands[m_islands[vertex]];
            vertex = m_islands[vertex];
        }
        return vertex;
    };
    for (std::size_t edge = 0; edge < m_links.size(); ++edge) {
        if (m_links[edge].head == kNoVertex)
            continue;
        const int a = rootOf(m_tails[edge]);
        const int b = rootOf(m_links[edge].head);
        m_islands[std::max(a, b)] = std::min(a, b);
    }
    for (int& island : m_islands)
        island = m_islands[island];
}

} // namespace VeskRouting
