#include "routing/car/directions/TurnSectorTable.h"

#include <algorithm>

namespace VeskRouting::CodeGeneration {
namespace {

/// From `lower` up to but not including `upper`, through 0 if need be.
struct AngleRange {
    int lower;
    int upper;

    bool Holds(int angle) const {
        return lower < upper ? angle >= lower && angle < upper : angle >= lower || angle < upper;
    }
    bool HoldsAny(std::span<const int> angles) const {
        return std::ranges::any_of(angles, [this](int angle) { return Holds(angle); });
    }
};

struct TurnSector {
    int lower;
    int tolLower;
    int upper;
    int tolUpper;
    RouteTurnType sector_code;

    AngleRange Whole() const { return {lower, upper}; }
    AngleRange Core() const { return {lower + tolLower, upper - tolUpper}; }
};

/// By code, so each sector lies at smaller angles than the one before it.
constexpr TurnSector kTurnSectorTable[] = {
    {350, 3, 10, 3, kStraightOn},  {280, 10, 350, 3, kBearLeft}, {240, 10, 280, 10, kTurnLeft},
    {185, 0, 240, 10, kSharpLeft}, {175, 0, 185, 0, kUTurn},     {120, 10, 175, 0, kSharpRight},
    {80, 10, 120, 10, kTurnRight}, {10, 3, 80, 10, kBearRight},
};

enum class Side { Lower, Upper };

const TurnSector& SectorOf(int angle) {
    return *std::ranges::find_if(kTurnSectorTable,
                                 [&](const TurnSector& sector) { return sector.Whole().Holds(NormalAngle(angle)); });
}

const TurnSector& NeighbourSector(const TurnSector& sector, Side side) {
    constexpr int kCount = std::size(kTurnSectorTable);
    return kTurnSectorTable[(sector.sector_code + (side == Side::Lower ? 1 : kCount - 1)) % kCount];
}

/// The sector with the margins of its neighbours.
AngleRange Widened(const TurnSector& sector) {
    return {NeighbourSector(sector, Side::Lower).Core().upper, NeighbourSector(sector, Side::Upper).Core().lower};
}

} // namespace

TurnChoice TurnCode(int angle, std::span<const int> otherAngles) {
    const TurnSector& own = SectorOf(angle);
    if (own.Core().Holds(angle))
        return {own.sector_code, own.Whole().HoldsAny(otherAngles)};
    if (!Widened(own).HoldsAny(otherAngles))
        return {own.sector_code, false};
    const bool isAtLowerEnd = angle >= own.lower && angle < own.lower + own.tolLower;
    const TurnSector& near = NeighbourSector(own, isAtLowerEnd ? Side::Lower : Side::Upper);
    if (!Widened(near).HoldsAny(otherAngles))
        return {near.sector_code, false};
    return {own.sector_code, true};
}

} // namespace VeskRouting::CodeGeneration
