#pragma once

#include <compare>
#include <cstdint>
#include <functional>
#include <vector>

namespace VeskRouting {

/// Asked before every step of a search, which ends when it answers false. May be empty.
using ContinueCheck = std::function<bool()>;

/// An edge of which only a part is driven.
struct Terminal {
    int edge;
    /// For a start, the cost so far at the end of the edge; for a goal, the cost from the start of the edge.
    std::uint32_t cost;
};

struct CorridorTask {
    std::vector<Terminal> starts;
    /// Open edges of one road.
    std::vector<Terminal> goals;
    /// Otherwise only the cheapest goals count.
    bool needsEveryGoal = false;
    ContinueCheck mayContinue;
};

struct Turn {
    int from;
    int to;
    auto operator<=>(const Turn&) const = default;
};

/// The turns that lie on some cheapest way from a start to a goal, sorted. Empty when there is no way.
using Corridor = std::vector<Turn>;

} // namespace VeskRouting
