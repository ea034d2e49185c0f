#pragma once

#include "routing/car/network/INetwork.h"

#include <memory>

namespace VeskRouting {

class NetworkSchema;

/// The bare graph, without the rules of the road.
class BaseNetwork : public INetwork {
public:
    explicit BaseNetwork(std::shared_ptr<const NetworkSchema> schema);

    EdgeIteratorPtr GetOutputEdges(int node) const override;
    EdgeIteratorPtr GetIncomingEdges(int node) const override;
    EdgeIteratorPtr GetOutputEdgesAfter(int node, int) const override { return GetOutputEdges(node); }
    bool IsEdgeUsable(int edge) const override { return edge >= 0; }
    const NetworkEdge& GetEdge(int edge) const override;
    int GetRoadClassPriority(int) const override { return 0; }
    int GetEdgeCost(int edge, Metric metric) const override;
    SolveDataPtr GetSolveData() const override { return nullptr; }

protected:
    const NetworkSchema& Schema() const { return *m_schema; }
    /// Walks a list of its own.
    EdgeIteratorPtr IterateOver(std::vector<int> edges) const;

private:
    std::shared_ptr<const NetworkSchema> m_schema;
    const std::vector<NetworkEdge>& m_edges;
};

} // namespace VeskRouting
