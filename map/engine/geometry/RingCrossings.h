#pragma once

#include "map/engine/geometry/GeoPoint.h"

#include <array>
#include <vector>

// Where two rings meet, and whether they pass through each other there.
namespace jqMap {

/// A vertex of both rings at which no crossing is to be reported.
struct SharedVertex {
    int indexInA;
    int indexInB;
    bool operator==(const SharedVertex&) const = default;
};

struct ChainCrossing {
    /// The crossing as seen from one of the two chains.
    struct Place {
        std::uint32_t chainId;
        int segment;     ///< the index of the segment's end point
        double distance; ///< ManhattanDistance from the segment's start
    };

    tagGeoPoint point;
    int number; ///< the position in the list
    std::array<Place, 2> places;
};

/// A stretch of a chain, with the caller's id of the chain and the index of the stretch's first point in it.
struct ChainStretch {
    GeoChain points;
    std::uint32_t chainId = 0;
    int offset = 0;
};

/// The first point round the ring that differs from point `index`; that point itself when all are equal.
tagGeoPoint NextDistinctVertex(int index, GeoChain ring);
tagGeoPoint PrevDistinctVertex(int index, GeoChain ring);

/// Whether the point lies in the angle at `vertex` that opens from `second` to `first`, its sides included.
bool PointInWedge(tagGeoPoint vertex, tagGeoPoint first, tagGeoPoint second, tagGeoPoint point);

std::vector<SharedVertex> SharedVertices(GeoChain a, GeoChain b);

/// Appends the crossings to `list`, except those of two segments that start at one of the `shared` pairs.
void CollectCrossings(const ChainStretch& a, const ChainStretch& b, std::span<const SharedVertex> shared,
                      std::vector<ChainCrossing>& list);
std::vector<ChainCrossing> FindCrossings(GeoChain a, GeoChain b);

bool ChainInsideRing(GeoChain chain, GeoChain ring);

/// They meet, but only at common vertices where `a` stays outside `b`.
bool RingsTouch(GeoChain a, GeoChain b);

} // namespace jqMap
