#include "tools/samplecity/map/Generalisation.h"

#include "tools/samplecity/geometry/Path.h"

#include <algorithm>
#include <map>
#include <set>
#include <span>
#include <utility>

namespace SampleCity {
namespace {

/// Areas are joined only within squares of this many centimetres, so that a view meets little that lies outside it.
constexpr std::int32_t kSquareSide = 300'000;

using Edge = std::pair<Point, Point>;
/// From each corner to the next.
using Border = std::multimap<Point, Point>;

template <class Visit>
void ForEachEdge(const Polygon& polygon, Visit visit) {
    const auto visitRing = [&](const Line& ring) {
        for (std::size_t index = 0; index < ring.size(); ++index)
            visit(ring[index], ring[(index + 1) % ring.size()]);
    };
    visitRing(polygon.outer);
    std::ranges::for_each(polygon.holes, visitRing);
}

/// Appends what is kept after the first point.
void AppendSimplified(std::span<const Point> line, double tolerance, Line& kept) {
    const Vec from = ToVec(line.front()), to = ToVec(line.back());
    const auto offset = [&](Point point) {
        return Distance(ToVec(point), line.front() == line.back() ? from : Nearest(ToVec(point), from, to));
    };
    const std::size_t farthest = std::ranges::max_element(line, {}, offset) - line.begin();
    if (offset(line[farthest]) <= tolerance)
        return kept.push_back(line.back());
    AppendSimplified(line.first(farthest + 1), tolerance, kept);
    AppendSimplified(line.subspan(farthest), tolerance, kept);
}

bool MayJoin(const Area& a, const Area& b) {
    const Point p = a.shape.outer.front(), q = b.shape.outer.front();
    return a.cover == b.cover && p.x / kSquareSide == q.x / kSquareSide && p.y / kSquareSide == q.y / kSquareSide;
}

/// Follows the border from its least corner until it closes, and takes that much out of it.
Line TakeRing(Border& border) {
    Line ring;
    for (auto edge = border.begin(); edge != border.end();) {
        const auto [from, to] = *edge;
        border.erase(edge);
        ring.push_back(from);
        edge = to == ring.front() ? border.end() : border.find(to);
    }
    return ring;
}

class Joiner {
public:
    explicit Joiner(const std::vector<Area>& areas) : m_areas(areas), m_taken(areas.size()) {
        for (Index index = 0; index < areas.size(); ++index)
            ForEachEdge(areas[index].shape, [&](Point from, Point to) { m_owners[{from, to}] = index; });
    }

    std::vector<Area> Join() {
        std::vector<Area> joined;
        for (Index index = 0; index < m_areas.size(); ++index)
            if (!m_taken[index])
                joined.push_back({m_areas[index].cover, ShapeWithin(TakeGroup(index))});
        return joined;
    }

private:
    /// The border around the area and all that it can be joined with, directly or not.
    Border TakeGroup(Index first) {
        Border border;
        m_taken[first] = true;
        for (std::vector<Index> waiting{first}; !waiting.empty();) {
            const Area& area = m_areas[waiting.back()];
            waiting.pop_back();
            ForEachEdge(area.shape, [&](Point from, Point to) {
                const auto beyond = m_owners.find({to, from});
                if (beyond == m_owners.end() || !MayJoin(area, m_areas[beyond->second]))
                    border.emplace(from, to);
                else if (!std::exchange(m_taken[beyond->second], true))
                    waiting.push_back(beyond->second);
            });
        }
        return border;
    }

    /// The group is connected, so the first ring, through its least corner, is the only outer one.
    static Polygon ShapeWithin(Border border) {
        Polygon shape{TakeRing(border)};
        while (!border.empty())
            shape.holes.push_back(TakeRing(border));
        return shape;
    }

    const std::vector<Area>& m_areas;
    std::vector<std::uint8_t> m_taken;
    std::map<Edge, Index> m_owners;
};

/// The points where borders part.
std::set<Point> JunctionsOf(const std::vector<Area>& areas) {
    std::map<Point, std::set<Point>> neighbours;
    for (const Area& area : areas)
        ForEachEdge(area.shape, [&](Point from, Point to) {
            neighbours[from].insert(to);
            neighbours[to].insert(from);
        });
    std::set<Point> junctions;
    for (const auto& [point, others] : neighbours)
        if (others.size() > 2)
            junctions.insert(point);
    return junctions;
}

/// Goes from junction to junction, so that the areas on both sides of a stretch keep the same points of it.
void SimplifyRing(Line& ring, const std::set<Point>& junctions, double tolerance) {
    const auto start =
        std::ranges::min_element(ring, {}, [&](Point p) { return std::pair(!junctions.contains(p), p); });
    std::ranges::rotate(ring, start);
    Line kept, stretch{ring.front()};
    for (std::size_t index = 1; index <= ring.size(); ++index) {
        stretch.push_back(ring[index % ring.size()]);
        if (index < ring.size() && !junctions.contains(stretch.back()))
            continue;
        const Line simple = Simplified(stretch, tolerance);
        kept.insert(kept.end(), simple.begin(), simple.end() - 1);
        stretch = {simple.back()};
    }
    if (kept.size() >= 3)
        ring = std::move(kept);
}

} // namespace

Line Simplified(const Line& line, double tolerance) {
    if (line.size() <= 2)
        return line;
    // The direction must not decide between equally far points.
    const Line backwards(line.rbegin(), line.rend());
    const Line& course = std::min(line, backwards);
    Line kept{course.front()};
    AppendSimplified(course, tolerance, kept);
    return &course == &line ? kept : Line(kept.rbegin(), kept.rend());
}

std::vector<Area> Generalised(const std::vector<Area>& areas, double tolerance) {
    std::vector<Area> joined = Joiner(areas).Join();
    const std::set<Point> junctions = JunctionsOf(joined);
    for (Area& area : joined) {
        SimplifyRing(area.shape.outer, junctions, tolerance);
        for (Line& hole : area.shape.holes)
            SimplifyRing(hole, junctions, tolerance);
    }
    return joined;
}

} // namespace SampleCity
