#include "map/engine/geometry/RingCrossings.h"

#include "map/engine/geometry/ExactVector.h"
#include "map/engine/geometry/SegmentPairs.h"

#include <algorithm>

namespace jqMap {
namespace {

tagGeoPoint DistinctVertex(int index, GeoChain ring, std::size_t step) {
    for (std::size_t i = (index + step) % ring.size(); i != std::size_t(index); i = (i + step) % ring.size()) {
        if (ring[i] != ring[index])
            return ring[i];
    }
    return ring[index];
}

/// A vertex with its distinct neighbours.
struct Corner {
    Corner(GeoChain ring, int index)
        : vertex(ring[index]), next(NextDistinctVertex(index, ring)), previous(PrevDistinctVertex(index, ring)) {}

    bool HasInFront(tagGeoPoint point) const { return PointInWedge(vertex, next, previous, point); }
    bool HasBehind(tagGeoPoint point) const { return PointInWedge(vertex, previous, next, point); }
    bool HasNeighbour(tagGeoPoint point) const { return point == next || point == previous; }

    tagGeoPoint vertex;
    tagGeoPoint next;
    tagGeoPoint previous;
};

bool IsSharedVertex(const Corner& a, const Corner& b) {
    const bool previousInFront = a.HasInFront(b.previous);
    const bool nextInFront = a.HasInFront(b.next);
    const bool previousBehind = a.HasBehind(b.previous);
    const bool nextBehind = a.HasBehind(b.next);
    if (!previousInFront || !nextInFront)
        return !previousInFront && !nextInFront && previousBehind && nextBehind;

    if (previousBehind && nextBehind)
        return a.HasNeighbour(b.previous) == a.HasNeighbour(b.next);
    if (previousBehind)
        return a.next == b.previous;
    if (nextBehind)
        return a.previous == b.next;
    return true;
}

ChainCrossing::Place PlaceOn(const ChainStretch& segment, tagGeoPoint crossing) {
    return {segment.chainId, segment.offset + 1, ManhattanDistance(segment.points[0], crossing)};
}

enum class Meeting { BetweenVertices, FromInside, FromOutside };

Meeting HowChainMeetsRing(GeoChain chain, GeoChain ring, tagGeoPoint crossing) {
    const auto inChain = std::ranges::find(chain, crossing);
    const auto inRing = std::ranges::find(ring, crossing);
    if (inChain == chain.end() || inRing == ring.end())
        return Meeting::BetweenVertices;
    const Corner ofChain(chain, static_cast<int>(inChain - chain.begin()));
    const Corner ofRing(ring, static_cast<int>(inRing - ring.begin()));
    const bool inside = ofRing.HasInFront(ofChain.next) && ofRing.HasInFront(ofChain.previous);
    return inside ? Meeting::FromInside : Meeting::FromOutside;
}

bool AllMeetAs(Meeting wanted, const std::vector<ChainCrossing>& crossings, GeoChain chain, GeoChain ring) {
    return std::ranges::all_of(crossings, [&](const ChainCrossing& crossing) {
        return HowChainMeetsRing(chain, ring, crossing.point) == wanted;
    });
}

} // namespace

tagGeoPoint NextDistinctVertex(int index, GeoChain ring) {
    return DistinctVertex(index, ring, 1);
}

tagGeoPoint PrevDistinctVertex(int index, GeoChain ring) {
    return DistinctVertex(index, ring, ring.size() - 1);
}

bool PointInWedge(tagGeoPoint vertex, tagGeoPoint first, tagGeoPoint second, tagGeoPoint point) {
    if (point == first || point == second)
        return true;
    const ExactVector toFirst = VectorBetween(vertex, first);
    const ExactVector toSecond = VectorBetween(vertex, second);
    const ExactVector toPoint = VectorBetween(vertex, point);
    const bool beforeFirst = Cross(toPoint, toFirst) >= 0;
    const bool afterSecond = Cross(toPoint, toSecond) <= 0;
    return Cross(toFirst, toSecond) > 0 ? beforeFirst || afterSecond : beforeFirst && afterSecond;
}

std::vector<SharedVertex> SharedVertices(GeoChain a, GeoChain b) {
    std::vector<SharedVertex> shared;
    for (int inA = 0; inA < std::ssize(a); ++inA) {
        for (int inB = 0; inB < std::ssize(b); ++inB) {
            if (a[inA] == b[inB] && IsSharedVertex(Corner(a, inA), Corner(b, inB)))
                shared.push_back({inA, inB});
        }
    }
    return shared;
}

void CollectCrossings(const ChainStretch& a, const ChainStretch& b, std::span<const SharedVertex> shared,
                      std::vector<ChainCrossing>& list) {
    AnySegmentPair(a, b, [&](const ChainStretch& ofA, const ChainStretch& ofB) {
        const bool skipped = std::ranges::find(shared, SharedVertex{ofA.offset, ofB.offset}) != shared.end();
        if (tagGeoPoint point; !skipped && SegmentIntersection(FirstSegment(ofA), FirstSegment(ofB), &point))
            list.push_back({point, static_cast<int>(list.size()), {PlaceOn(ofA, point), PlaceOn(ofB, point)}});
        return false;
    });
}

std::vector<ChainCrossing> FindCrossings(GeoChain a, GeoChain b) {
    std::vector<ChainCrossing> crossings;
    CollectCrossings({a}, {b}, SharedVertices(a, b), crossings);
    return crossings;
}

bool ChainInsideRing(GeoChain chain, GeoChain ring) {
    return !chain.empty() && PointInPolygon(chain[0], ring) &&
           AllMeetAs(Meeting::FromInside, FindCrossings(chain, ring), chain, ring);
}

bool RingsTouch(GeoChain a, GeoChain b) {
    const std::vector<ChainCrossing> crossings = FindCrossings(a, b);
    return !crossings.empty() && AllMeetAs(Meeting::FromOutside, crossings, a, b);
}

} // namespace jqMap
