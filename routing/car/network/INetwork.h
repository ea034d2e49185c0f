#pragma once

#include "routing/car/network/INetworkSolveData.h"
#include "routing/car/network/NetworkRecords.h"

#include <memory>

namespace VeskRouting {

/// Stays valid after its network is gone.
class INetworkEdgeIterator {
public:
    virtual ~INetworkEdgeIterator() = default;

    /// At the end it returns the invalid record and leaves the index alone.
    virtual const NetworkEdge& Next(int* index = nullptr) = 0;
    virtual void Reset() = 0;
};

using EdgeIteratorPtr = std::shared_ptr<INetworkEdgeIterator>;

/// Calls `visit(index, edge)` for the edges that the iterator has left.
template <class Visitor>
void ForEachEdge(const EdgeIteratorPtr& edges, Visitor visit) {
    int index = kNoEdge;
    for (const NetworkEdge* edge = &edges->Next(&index); edge->IsValid(); edge = &edges->Next(&index))
        visit(index, *edge);
}

/// The road network as one vehicle sees it at one moment.
class INetwork {
public:
    virtual ~INetwork() = default;

    /// These two give closed edges too.
    virtual EdgeIteratorPtr GetOutputEdges(int node) const = 0;
    virtual EdgeIteratorPtr GetIncomingEdges(int node) const = 0;
    /// The open edges into which one may turn from the incoming edge.
    virtual EdgeIteratorPtr GetOutputEdgesAfter(int node, int incomingEdge) const = 0;

    virtual bool IsEdgeUsable(int edge) const = 0;
    /// The invalid record for an index out of range.
    virtual const NetworkEdge& GetEdge(int edge) const = 0;
    /// 0 for an unknown class.
    virtual int GetRoadClassPriority(int roadClass) const = 0;
    /// The edge must exist.
    virtual int GetEdgeCost(int edge, Metric metric) const = 0;
    virtual SolveDataPtr GetSolveData() const = 0;
    virtual bool IsTurnRestricted(int incomingEdge, int outgoingEdge) const = 0;
};

using NetworkPtr = std::shared_ptr<const INetwork>;

} // namespace VeskRouting
