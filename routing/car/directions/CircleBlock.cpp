#include "routing/car/directions/CodeGeneration.h"

#include <algorithm>
#include <limits>

namespace VeskRouting::CodeGeneration {
namespace {

bool EntersRoundabout(const INetwork& network, const IRouteSegment& segment) {
    bool found = false;
    ForEachEdge(network.GetOutputEdges(segment.GetToNode()), [&](int index, const NetworkEdge& edge) {
        found |= edge.kind == kRoundaboutEdge && index != segment.GetEdgeIndex();
    });
    return found;
}

bool HasExitAt(const INetwork& network, const IRouteSegment& segment) {
    bool found = false;
    ForEachEdge(network.GetOutputEdges(segment.GetToNode()), [&](int, const NetworkEdge& edge) {
        found |= edge.kind != kRoundaboutEdge && edge.map_oid != segment.GetMapObjectId();
    });
    return found;
}

using Chord = std::pair<tagGeoPoint, tagGeoPoint>;

/// Where the point's foot lies on the chord; if that is between its ends, `gap` is lowered to the point's distance.
double PlaceBeside(tagGeoPoint point, const Chord& chord, double& gap) {
    double place = 0;
    const tagGeoPoint foot = ProjectOnLine(point, chord.first, chord.second, place);
    if (place >= 0 && place <= 1)
        gap = std::min(gap, PointDistance(point, foot));
    return place;
}

/// Two carriageways of a street are one road when they run side by side for longer than the gap between them.
bool SameRoad(const IRouteSegment& a, const IRouteSegment& b) {
    if (a.GetMapObjectId() == b.GetMapObjectId())
        return true;
    if (a.GetNames().street == 0 || a.GetNames().street != b.GetNames().street)
        return false;
    const Chord chordA = PolylineEnds(a.GetGeometry());
    const Chord chordB = PolylineEnds(b.GetGeometry());
    double gap = std::numeric_limits<double>::infinity();
    const double start = PlaceBeside(chordA.first, chordB, gap);
    const double end = PlaceBeside(chordA.second, chordB, gap);
    PlaceBeside(chordB.first, chordA, gap);
    PlaceBeside(chordB.second, chordA, gap);
    const double overlap = std::min(1.0, std::max(start, end)) - std::max(0.0, std::min(start, end));
    return PointDistance(chordB.first, chordB.second) * overlap > gap;
}

/// The segment that ends at a roundabout: the first one, or one of the link roads that follow it.
std::optional<DrivenIterator> FindEntry(const INetwork& network, const SegmentsIteratorPair& segments) {
    DrivenIterator segment = segments.begin;
    while (!EntersRoundabout(network, *segment)) {
        if (++segment == segments.end || EdgeKindOf(network, segment) != kLinkEdge)
            return std::nullopt;
    }
    return segment;
}

InstructionPtr EndOfLeg(const INetwork& network, const DrivenIterator& end, int exits) {
    // The last metres count here, however few: they tell whether to leave the roundabout.
    const IRouteSegment& last = *SegmentIterator(end.Position(), end.Position()).Previous();
    if (network.GetEdge(last.GetEdgeIndex()).kind == kRoundaboutEdge)
        return std::make_shared<StopOnCircleCodeInstruction>(last.GetNames(), exits);
    return std::make_shared<CircleCodeInstruction>(last.GetNames(), exits);
}

InstructionPtr WayOn(const IRouteSegment& approach, const IRouteSegment& taken, int exits) {
    if (SameRoad(approach, taken))
        return std::make_shared<FullCircleCodeInstruction>(taken.GetNames());
    return std::make_shared<CircleCodeInstruction>(taken.GetNames(), exits);
}

} // namespace

Block GenCircleBlock(const INetwork& network, const SegmentsIteratorPair& segments) {
    if (EdgeKindOf(network, segments.begin) == kLinkEdge)
        return std::nullopt;
    const std::optional<DrivenIterator> entry = FindEntry(network, segments);
    if (!entry || entry->Next() == segments.end)
        return std::nullopt;

    int exits = 0;
    DrivenIterator segment = *entry;
    do {
        exits += HasExitAt(network, *segment) ? 1 : 0;
    } while (++segment != segments.end && EdgeKindOf(network, segment) == kRoundaboutEdge);

    const DrivenIterator next = SkipLinks(network, {segment, segments.end});
    if (next == segments.end)
        return GenBlockRetValue{EndOfLeg(network, next, exits), next};
    return GenBlockRetValue{WayOn(*segments.begin, *next, exits), next};
}

} // namespace VeskRouting::CodeGeneration
