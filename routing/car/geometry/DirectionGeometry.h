#pragma once

#include "map/engine/geometry/GeoComplex.h"

#include <cstddef>
#include <utility>

/// Angles are whole degrees, clockwise from the +y axis. Computed points are truncated toward zero.
namespace VeskRouting {

using jqMap::GeoChain;
using jqMap::tagGeoPoint;

constexpr int kHalfTurn = 180;
constexpr int kFullTurn = 360;

enum Compass : int { kNorth, kNorthEast, kEast, kSouthEast, kSouth, kSouthWest, kWest, kNorthWest };

/// Into 0..359.
int NormalAngle(int angle);
/// From vector a to vector b, 0..360; 90 when one of them is zero.
int AngleBetween(double ax, double ay, double bx, double by);
int Azimuth(tagGeoPoint from, tagGeoPoint to);
/// The azimuth as the compass shows it, 0..359: mirrored on a map whose y axis does not point north.
int Bearing(int azimuth, bool northUp);
Compass CompassSector(int angle);

/// A point that shows where a line of two or more points is heading at one of its ends: the one at that distance
/// from it, but no nearer than the next vertex and no farther than the other end.
tagGeoPoint PointAlong(GeoChain points, double distance, bool fromStart);

struct PointOnLine {
    tagGeoPoint point;
    /// The vertex that ends the segment which holds the point.
    std::size_t index;
};

/// The line has at least one point, and that length.
PointOnLine PointAtFraction(GeoChain points, double fraction, double length);

/// The foot of p on the straight line through a (parameter 0) and b (1). When they coincide it is a, and the
/// parameter stays.
tagGeoPoint ProjectOnLine(tagGeoPoint p, tagGeoPoint a, tagGeoPoint b, double& parameter);

/// Both (0, 0) without a line of two points.
std::pair<tagGeoPoint, tagGeoPoint> PolylineEnds(const jqMap::GeoComplex* line);

/// The stretch of a line between two fractions of its length, given in either order; empty for an empty line.
jqMap::GeoComplex CutLine(GeoChain points, double fractionA, double fractionB, bool reversed);

} // namespace VeskRouting
