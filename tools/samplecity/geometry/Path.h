#pragma once

#include "tools/samplecity/model/Shapes.h"

#include <cmath>
#include <numbers>

namespace SampleCity {

constexpr double kFullTurn = 2 * std::numbers::pi;
constexpr double kCentimetresPerMetre = 100;

/// A place or a direction while the city is laid out: metres, y growing south.
struct Vec {
    double x = 0;
    double y = 0;
};

inline Vec operator+(Vec a, Vec b) {
    return {a.x + b.x, a.y + b.y};
}
inline Vec operator-(Vec a, Vec b) {
    return {a.x - b.x, a.y - b.y};
}
inline Vec operator*(Vec a, double factor) {
    return {a.x * factor, a.y * factor};
}
inline double Dot(Vec a, Vec b) {
    return a.x * b.x + a.y * b.y;
}
/// Positive when `b` points to the right of `a`.
inline double Cross(Vec a, Vec b) {
    return a.x * b.y - a.y * b.x;
}
inline double Length(Vec a) {
    return std::sqrt(Dot(a, a));
}
inline double Distance(Vec a, Vec b) {
    return Length(a - b);
}
inline Vec Unit(Vec a) {
    return a * (1 / Length(a));
}
inline Vec Right(Vec a) {
    return {-a.y, a.x};
}
inline Vec Mix(Vec a, Vec b, double share) {
    return a + (b - a) * share;
}
/// Angles grow clockwise on the map, from the east.
inline Vec Heading(double angle) {
    return {std::cos(angle), std::sin(angle)};
}
inline double Angle(Vec a) {
    return std::atan2(a.y, a.x);
}

/// The point of the segment from `a` to `b` that is nearest to `point`.
Vec Nearest(Vec point, Vec a, Vec b);

/// A polyline, or a ring that does not repeat its first point.
using Path = std::vector<Vec>;

double Length(const Path& path);
Path Reversed(Path path);
/// Adds a path that begins where `path` ends.
void Continue(Path& path, const Path& next);
/// The ring as a polyline.
Path Closed(Path ring);
/// A parallel line; a positive distance is to the right.
Path Offset(const Path& path, double distance);
/// Positive for a ring that runs clockwise on the map.
double SignedArea(const Path& ring);
Vec Centroid(const Path& ring);
bool Contains(const Path& ring, Vec point);
Path Ellipse(Vec centre, Vec axis, double across, int corners);

/// Finds the points of a polyline by their distance from its start.
class Ruler {
public:
    explicit Ruler(Path path);

    double Length() const { return m_distances.back(); }
    std::size_t SegmentAt(double distance) const;
    Vec At(double distance) const;
    Vec DirectionAt(double distance) const;
    Path Between(double from, double to) const;

private:
    Path m_path;
    std::vector<double> m_distances;
};

Point ToPoint(Vec point);
Vec ToVec(Point point);
Line ToLine(const Path& path);
Path ToPath(const Line& line);
/// Turns the rings the way that a `Polygon` has them.
Polygon ToPolygon(const Path& outer, const std::vector<Path>& holes = {});

} // namespace SampleCity
