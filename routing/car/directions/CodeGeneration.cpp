#include "routing/car/directions/CodeGeneration.h"

#include "core/Exceptions.h"

namespace VeskRouting::CodeGeneration {
namespace {

constexpr double kBeginSight = 500;
constexpr std::uint32_t kCornerReach = 500;

/// Whether the next segment in that direction, beyond a via point, is of the same edge.
bool GoesOn(RouteItemIterator segment, int step) {
    RouteItemIterator next = segment + step;
    while (next->GetType() == kPriorityItem || next->GetType() == kUTurnItem)
        next = next + step;
    const auto edgeOf = [](RouteItemIterator item) { return static_cast<const IRouteSegment&>(**item).GetEdgeIndex(); };
    return next->GetType() == kSegmentItem && edgeOf(next) == edgeOf(segment);
}

} // namespace

bool IsDriven(RouteItemIterator item) {
    if (item->GetType() != kSegmentItem)
        return false;
    const auto& segment = static_cast<const IRouteSegment&>(**item);
    const bool isWhole = segment.GetFromNode() != kNoNode && segment.GetToNode() != kNoNode;
    return isWhole || segment.GetValue(kMetricLength) >= kCornerReach || GoesOn(item, 1) || GoesOn(item, -1);
}

Block GenBeginInstruction(const SegmentsIteratorPair& segments, bool northUp) {
    const jqMap::GeoComplex* line = segments.begin->GetGeometry();
    if (!line || line->GetPointCount() < 2)
        return std::nullopt;
    const GeoChain points = line->GetPoints();
    const int bearing = Bearing(Azimuth(points.front(), PointAlong(points, kBeginSight, true)), northUp);
    return GenBlockRetValue{std::make_shared<BeginCodeInstruction>(segments.begin->GetNames(), CompassSector(bearing)),
                            segments.begin};
}

GenBlockRetValue GenSkipBlock(const SegmentsIteratorPair& segments) {
    return {nullptr, segments.begin.Next()};
}

InstructionPtr GenManeuverInstruction(ManeuverQuery* query, const SegmentsIteratorPair& block) {
    if (!query || block.begin == block.end)
        return nullptr;
    const IRouteSegment& first = *block.begin;
    const IRouteSegment* second = block.begin.Next().Get();
    // Passing a via point enters no edge.
    if (!second || first.GetToNode() == kNoNode)
        return nullptr;
    std::wstring text = query->description(first.GetEdgeIndex() + 1, second->GetEdgeIndex() + 1);
    return text.empty() ? nullptr : std::make_shared<ManeuverCodeInstruction>(first.GetNames(), std::move(text));
}

EdgeKind EdgeKindOf(const INetwork& network, const DrivenIterator& segment) {
    const NetworkEdge& edge = network.GetEdge(segment.Get() ? segment->GetEdgeIndex() : kNoEdge);
    if (!edge.IsValid())
        throw Tesvil::exception("invalid route iterator");
    return edge.kind;
}

DrivenIterator SkipLinks(const INetwork& network, SegmentsIteratorPair segments) {
    while (segments.begin != segments.end && EdgeKindOf(network, segments.begin) == kLinkEdge)
        ++segments.begin;
    return segments.begin;
}

} // namespace VeskRouting::CodeGeneration
