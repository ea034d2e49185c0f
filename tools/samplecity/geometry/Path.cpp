#include "tools/samplecity/geometry/Path.h"

#include <algorithm>

namespace SampleCity {

Vec Nearest(Vec point, Vec a, Vec b) {
    const Vec along = b - a;
    const double square = Dot(along, along);
    return square == 0 ? a : a + along * std::clamp(Dot(point - a, along) / square, 0.0, 1.0);
}

double Length(const Path& path) {
    double length = 0;
    for (std::size_t i = 1; i < path.size(); ++i)
        length += Distance(path[i - 1], path[i]);
    return length;
}

Path Reversed(Path path) {
    std::ranges::reverse(path);
    return path;
}

void Continue(Path& path, const Path& next) {
    path.insert(path.end(), next.begin() + (path.empty() ? 0 : 1), next.end());
}

Path Closed(Path ring) {
    ring.push_back(ring.front());
    return ring;
}

Path Offset(const Path& path, double distance) {
    Path result;
    for (std::size_t i = 0; i < path.size(); ++i) {
        const Vec direction = path[std::min(i + 1, path.size() - 1)] - path[i == 0 ? 0 : i - 1];
        result.push_back(path[i] + Right(Unit(direction)) * distance);
    }
    return result;
}

double SignedArea(const Path& ring) {
    double twice = 0;
    for (std::size_t i = 2; i < ring.size(); ++i)
        twice += Cross(ring[i - 1] - ring[0], ring[i] - ring[0]);
    return twice / 2;
}

Vec Centroid(const Path& ring) {
    Vec moment;
    for (std::size_t i = 2; i < ring.size(); ++i) {
        const Vec a = ring[i - 1] - ring[0];
        const Vec b = ring[i] - ring[0];
        moment = moment + (a + b) * Cross(a, b);
    }
    return ring[0] + moment * (1 / (6 * SignedArea(ring)));
}

bool Contains(const Path& ring, Vec point) {
    bool inside = false;
    Vec a = ring.back();
    for (const Vec b : ring) {
        if ((a.y > point.y) != (b.y > point.y) && point.x < a.x + (point.y - a.y) * (b.x - a.x) / (b.y - a.y))
            inside = !inside;
        a = b;
    }
    return inside;
}

Path Ellipse(Vec centre, Vec axis, double across, int corners) {
    Path ring;
    for (int i = 0; i < corners; ++i) {
        const Vec heading = Heading(kFullTurn * i / corners);
        ring.push_back(centre + axis * heading.x + Right(Unit(axis)) * (across * heading.y));
    }
    return ring;
}

Ruler::Ruler(Path path) : m_path(std::move(path)), m_distances{0} {
    for (std::size_t i = 1; i < m_path.size(); ++i)
        m_distances.push_back(m_distances.back() + Distance(m_path[i - 1], m_path[i]));
}

std::size_t Ruler::SegmentAt(double distance) const {
    return std::upper_bound(m_distances.begin() + 1, m_distances.end() - 1, distance) - m_distances.begin() - 1;
}

Vec Ruler::At(double distance) const {
    const std::size_t i = SegmentAt(distance);
    return Mix(m_path[i], m_path[i + 1], (distance - m_distances[i]) / (m_distances[i + 1] - m_distances[i]));
}

Vec Ruler::DirectionAt(double distance) const {
    const std::size_t i = SegmentAt(distance);
    return Unit(m_path[i + 1] - m_path[i]);
}

Path Ruler::Between(double from, double to) const {
    constexpr double kShortestSegment = 1;
    Path result{from <= 0 ? m_path.front() : At(from)};
    for (std::size_t i = SegmentAt(from); i < m_path.size() && m_distances[i] < to - kShortestSegment; ++i) {
        if (m_distances[i] > from + kShortestSegment)
            result.push_back(m_path[i]);
    }
    result.push_back(to >= Length() ? m_path.back() : At(to));
    return result;
}

Point ToPoint(Vec point) {
    return {static_cast<std::int32_t>(std::lround(point.x * kCentimetresPerMetre)),
            static_cast<std::int32_t>(std::lround(point.y * kCentimetresPerMetre))};
}

Vec ToVec(Point point) {
    return {point.x / kCentimetresPerMetre, point.y / kCentimetresPerMetre};
}

Line ToLine(const Path& path) {
    Line line(path.size());
    std::ranges::transform(path, line.begin(), ToPoint);
    return line;
}

Path ToPath(const Line& line) {
    Path path(line.size());
    std::ranges::transform(line, path.begin(), ToVec);
    return path;
}

Polygon ToPolygon(const Path& outer, const std::vector<Path>& holes) {
    Polygon polygon{ToLine(SignedArea(outer) > 0 ? outer : Reversed(outer)), {}};
    for (const Path& hole : holes)
        polygon.holes.push_back(ToLine(SignedArea(hole) < 0 ? hole : Reversed(hole)));
    return polygon;
}

} // namespace SampleCity
