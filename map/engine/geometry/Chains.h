#pragma once

#include "map/engine/geometry/GeoRect.h"

#include <span>
#include <vector>

// Measures and tests on plain runs of points; the predicates of parts and objects are made of them.
namespace jqMap {

struct GeoSegment {
    tagGeoPoint start;
    tagGeoPoint end;
};

void ReversePoints(std::span<tagGeoPoint> points);

/// Leaves `rect` alone when there are no points.
void PointsBoundingRect(GeoChain points, GeoRect& rect);

/// The sum of the lengths of the segments.
double ChainLength(GeoChain points);

/// (c - a) x (b - a): its sign tells on which side of the line from a to b the point c lies.
double SideValue(tagGeoPoint a, tagGeoPoint b, tagGeoPoint c);

/// A vertex is inside; otherwise the edges at or left of the point decide. The ring need not be closed.
bool PointInPolygon(tagGeoPoint point, GeoChain ring);

/// A segment owns its start but not its end, so that chains cross once at a vertex. Parallel segments do not cross
/// unless they start together. The crossing is rounded.
bool SegmentIntersection(GeoSegment p, GeoSegment q, tagGeoPoint* crossing = nullptr);

bool PolylineCrossesRect(const GeoRect& rect, GeoChain points);
bool PolylinesIntersect(GeoChain a, GeoChain b);

/// kNoDistance without points. Tells the nearest point, and of the first nearest segment its vector and the index of
/// its end.
double DistanceToPolyline(GeoChain points, tagGeoPoint point, tagGeoPoint* nearest = nullptr,
                          tagGeoPoint* segmentVector = nullptr, int* segmentIndex = nullptr);

} // namespace jqMap
