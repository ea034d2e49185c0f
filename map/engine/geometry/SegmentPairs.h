#pragma once

#include "map/engine/geometry/Chains.h"
#include "map/engine/geometry/RingCrossings.h"

namespace jqMap {

/// The two halves, which share the middle point.
inline std::array<ChainStretch, 2> Halves(const ChainStretch& chain) {
    const int middle = static_cast<int>(chain.points.size() - 1) / 2;
    return {{{chain.points.first(middle + 1), chain.chainId, chain.offset},
             {chain.points.subspan(middle), chain.chainId, chain.offset + middle}}};
}

/// Calls `visit` for pairs of a segment of each chain whose bounds meet, until it answers true.
template <class Visit>
bool AnySegmentPair(const ChainStretch& a, const ChainStretch& b, const Visit& visit) {
    if (a.points.size() < 2 || b.points.size() < 2)
        return false;
    GeoRect boundsA, boundsB;
    PointsBoundingRect(a.points, boundsA);
    PointsBoundingRect(b.points, boundsB);
    if (!boundsA.BoundsMeet(boundsB))
        return false;

    const bool halveA = a.points.size() > 2;
    const bool halveB = b.points.size() > 2;
    if (!halveA && !halveB)
        return visit(a, b);
    const auto tryA = [&](const ChainStretch& ofB) {
        if (!halveA)
            return AnySegmentPair(a, ofB, visit);
        const auto [first, second] = Halves(a);
        return AnySegmentPair(first, ofB, visit) || AnySegmentPair(second, ofB, visit);
    };
    return halveB ? std::ranges::any_of(Halves(b), tryA) : tryA(b);
}

inline GeoSegment FirstSegment(const ChainStretch& chain) {
    return {chain.points[0], chain.points[1]};
}

} // namespace jqMap
