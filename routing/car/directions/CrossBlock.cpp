#include "routing/car/directions/CodeGeneration.h"
#include "routing/car/directions/Crossing.h"
#include "routing/car/directions/TurnSectorTable.h"

namespace VeskRouting::CodeGeneration {
namespace {

using Impl::Crossing;

/// Only turning back into the road of arrival can be clean: any other road that points backwards has that one beside
/// it.
bool IsCleanUTurn(const Crossing& crossing, const NetworkManager& manager, bool northUp) {
    if (&crossing.InRay() != &crossing.OutRay())
        return false;
    const Crossing::Angles angles = crossing.MeasureAngles(manager, northUp);
    return TurnCode(angles.out, angles.others) == TurnChoice{kUTurn, false};
}

std::optional<TurnChoice> ChooseTurn(const Crossing& crossing, bool keepsName, const NetworkManager& manager,
                                     bool northUp) {
    if (IsCleanUTurn(crossing, manager, northUp))
        return TurnChoice{kUTurn, false};
    if (crossing.MainRoadContinues() || crossing.DividedRoadJoin())
        return std::nullopt;
    const Crossing::Angles angles = crossing.MeasureAngles(manager, northUp);
    const TurnChoice choice = TurnCode(angles.out, angles.others);
    const bool keepsRank = crossing.OutRay().class_priority >= crossing.InRay().class_priority;
    if (choice.turn == kStraightOn && keepsName && keepsRank)
        return std::nullopt;
    return choice;
}

} // namespace

Block GenCrossBlock(const NetworkManager& manager, bool northUp, const INetwork& network,
                    const SegmentsIteratorPair& segments) {
    const IRouteSegment& first = *segments.begin;
    const DrivenIterator next = SkipLinks(network, {segments.begin.Next(), segments.end});
    if (next == segments.end || next->GetEdgeIndex() == first.GetEdgeIndex())
        return std::nullopt;
    const Crossing crossing(network, first.GetEdgeIndex(), next->GetEdgeIndex());
    const auto choice = ChooseTurn(crossing, first.GetNames() == next->GetNames(), manager, northUp);
    if (!choice)
        return GenBlockRetValue{nullptr, next};
    return GenBlockRetValue{std::make_shared<CrossCodeInstruction>(next->GetNames(), choice->turn, choice->ambiguous),
                            next};
}

} // namespace VeskRouting::CodeGeneration
