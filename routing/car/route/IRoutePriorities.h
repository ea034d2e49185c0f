#pragma once

#include "routing/car/network/INetworkLinkedPoint.h"

#include <cstddef>
#include <memory>
#include <vector>

namespace VeskRouting {

struct PriorityPosition {
    /// Leg 0 leads from the first route point to the second.
    std::size_t leg = 0;
    std::size_t index = 0;

    bool operator==(const PriorityPosition&) const = default;
};

/// The via points of each leg of a route. A position that does not exist throws std::out_of_range.
class IRoutePriorities {
public:
    virtual ~IRoutePriorities() = default;

    /// Before the point at the position, or after the last one.
    virtual void InsertPriority(PriorityPosition position, LinkedPointPtr point) = 0;
    virtual void SetPriority(PriorityPosition position, LinkedPointPtr point) = 0;
    virtual void RemovePriority(PriorityPosition position) = 0;
    /// The legs stay.
    virtual void Clear() = 0;
    /// Empty for an unknown leg.
    virtual LinkedPoints GetPriorities(std::size_t leg) const = 0;
    virtual LinkedPoints GetAllPriorities() const = 0;
    /// Takes the keys of the route points. A leg keeps its via points while it joins the same two keys.
    virtual void UpdateStops(const std::vector<int>& keys) = 0;
};

using PrioritiesPtr = std::shared_ptr<IRoutePriorities>;

/// A copy with lists of its own that hold the same points; empty for null.
PrioritiesPtr CreateRoutePriorities(const IRoutePriorities* source = nullptr);

} // namespace VeskRouting
