#pragma once

#include "routing/car/directions/CodeInstructions.h"

#include <span>

/// Which turn a direction means. Angles are 0..359, clockwise from straight ahead.
namespace VeskRouting::CodeGeneration {

struct TurnChoice {
    RouteTurnType turn;
    bool ambiguous;
    bool operator==(const TurnChoice&) const = default;
};

/// Near the border of its sector, a road takes the neighbouring turn if only that tells it from the other roads.
TurnChoice TurnCode(int angle, std::span<const int> otherAngles);

} // namespace VeskRouting::CodeGeneration
