#pragma once

#include "map/engine/geometry/GeoObject.h"

// The points at which labels and markers are placed.
namespace jqMap {

/// Half way along a polyline; the middle of a ring's longest chord on three vertical lines; otherwise, and for a line
/// or ring without extent, the minimum corner. (0, 0) for an empty part.
tagGeoPoint ComputePartPoint(const GeoComplex& part);

/// The part's own label point, or else ComputePartPoint.
tagGeoPoint PartRepresentativePoint(const GeoComplex& part);

/// Of the parts' points, the middle one by y; (0, 0) for an empty object.
tagGeoPoint MedianOfParts(const GeoObject& object, tagGeoPoint (*pointOfPart)(const GeoComplex&));

/// The object's own label point, or else the median of its parts' representative points.
tagGeoPoint ObjectRepresentativePoint(const GeoObject& object);

} // namespace jqMap
