#include "routing/car/network/BaseNetwork.h"

#include "routing/car/network/NetworkSchema.h"

namespace VeskRouting {
namespace {

const NetworkEdge kInvalidEdge;

template <class List>
class EdgeIterator final : public INetworkEdgeIterator {
public:
    EdgeIterator(std::shared_ptr<const NetworkSchema> schema, List edges)
        : m_schema(std::move(schema)), m_edges(std::move(edges)) {}

    const NetworkEdge& Next(int* index) override {
        if (m_position == m_edges.size())
            return kInvalidEdge;
        const int edge = m_edges[m_position++];
        if (index)
            *index = edge;
        return m_schema->Edges()[edge];
    }

    void Reset() override { m_position = 0; }

private:
    std::shared_ptr<const NetworkSchema> m_schema;
    List m_edges;
    std::size_t m_position = 0;
};

using NetworkOutputEdgesIterator = EdgeIterator<std::span<const int>>;
using NetworkIncomingEdgesIterator = EdgeIterator<std::span<const int>>;

} // namespace

BaseNetwork::BaseNetwork(std::shared_ptr<const NetworkSchema> schema)
    : m_schema(std::move(schema)), m_edges(m_schema->Edges()) {
    m_schema->LoadIndexes();
}

EdgeIteratorPtr BaseNetwork::GetOutputEdges(int node) const {
    return std::make_shared<NetworkOutputEdgesIterator>(m_schema, m_schema->OutgoingEdges().Find(node));
}

EdgeIteratorPtr BaseNetwork::GetIncomingEdges(int node) const {
    return std::make_shared<NetworkIncomingEdgesIterator>(m_schema, m_schema->IncomingEdges().Find(node));
}

EdgeIteratorPtr BaseNetwork::IterateOver(std::vector<int> edges) const {
    return std::make_shared<EdgeIterator<std::vector<int>>>(m_schema, std::move(edges));
}

const NetworkEdge& BaseNetwork::GetEdge(int edge) const {
    return edge >= 0 && edge < std::ssize(m_edges) ? m_edges[edge] : kInvalidEdge;
}

int BaseNetwork::GetEdgeCost(int edge, Metric metric) const {
    return static_cast<int>(GetEdge(edge).measures[metric]);
}

} // namespace VeskRouting
