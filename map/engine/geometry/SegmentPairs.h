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
    GeoRect boundsB;
    PointsBoundingRect(b.points, boundsB);
    if (b.points.size() > 2) {
        GeoRect boundsA;
        PointsBoundingRect(a.points, boundsA);
        return boundsA.BoundsMeet(boundsB) && std::ranges::any_of(Halves(b), [&](const ChainStretch& ofB) {
                   const auto meets = [&](const ChainStretch& ofA) { return AnySegmentPair(ofA, ofB, visit); };
                   return a.points.size() > 2 ? std::ranges::any_of(Halves(a), meets) : meets(a);
               });
    }
    for (std::size_t index = 0; index + 1 < a.points.size(); ++index)
        if (GeoRect(a.points[index], a.points[index + 1]).BoundsMeet(boundsB) &&
            visit({a.points.subspan(index, 2), a.chainId, a.offset + static_cast<int>(index)}, b))
            return true;
    return false;
}

inline GeoSegment FirstSegment(const ChainStretch& chain) {
    return {chain.points[0], chain.points[1]};
}

} // namespace jqMap
