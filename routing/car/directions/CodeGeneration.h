#pragma once

#include "data/tables/roads/road_graph_tables.h"
#include "routing/car/directions/CodeInstructions.h"
#include "routing/car/network/INetwork.h"
#include "routing/car/route/RouteItemIterator.h"

#include <optional>

namespace VeskRouting {

class NetworkManager;

/// The generators of instructions. Each is given the segments that remain of a leg, at least one, and may take a block
/// from their front. The instruction of a block is due at the end of its first segment.
namespace CodeGeneration {

/// Whether the item is a segment that directions speak of. A point beside a corner is linked to any of the roads that
/// meet there, and the few metres between the two aren't driven along that road, but belong to the junction.
bool IsDriven(RouteItemIterator item);

using DrivenIterator = ItemKindIterator<IRouteSegment, IsDriven>;

struct SegmentsIteratorPair {
    DrivenIterator begin;
    DrivenIterator end;
};

struct GenBlockRetValue {
    /// Null when the block needs none.
    InstructionPtr instruction;
    /// The first segment after the block.
    DrivenIterator next;
};

/// Nothing when the generator does not apply.
using Block = std::optional<GenBlockRetValue>;
using ManeuverQuery = VeskData::tbl_route_maneuver_desc::query_route_maneuver_desc;

/// Takes no segment.
Block GenBeginInstruction(const SegmentsIteratorPair& segments, bool northUp);
/// A roundabout, with the link roads before and after it.
Block GenCircleBlock(const INetwork& network, const SegmentsIteratorPair& segments);
/// A junction, with the link roads within it.
Block GenCrossBlock(const NetworkManager& manager, bool northUp, const INetwork& network,
                    const SegmentsIteratorPair& segments);
/// One segment, without an instruction.
GenBlockRetValue GenSkipBlock(const SegmentsIteratorPair& segments);

/// What the city file has to say about leaving the first segment of a block; null when there is nothing, or no query.
InstructionPtr GenManeuverInstruction(ManeuverQuery* query, const SegmentsIteratorPair& block);

/// Throws Tesvil::exception when the iterator stands on no segment of the network.
EdgeKind EdgeKindOf(const INetwork& network, const DrivenIterator& segment);
/// The first segment that is not a link road, or the end.
DrivenIterator SkipLinks(const INetwork& network, SegmentsIteratorPair segments);

} // namespace CodeGeneration
} // namespace VeskRouting
