#include "tools/samplecity/geometry/Mesh.h"

#include <algorithm>
#include <set>

namespace SampleCity {

Mesh::Mesh(Vec low, Vec high) : m_nodes{low, {high.x, low.y}, high, {low.x, high.y}}, m_faces{0} {
    constexpr Index kCorners = 4;
    for (Index corner = 0; corner < kCorners; ++corner) {
        const Index next = (corner + 1) % kCorners;
        const Index previous = (corner + kCorners - 1) % kCorners;
        m_sides.push_back({corner, 2 * next, 2 * previous, 0, kNone});
        m_sides.push_back({next, Twin(2 * previous), Twin(2 * next), kNone, kNone});
    }
}

Index Mesh::Split(Index face, const Cut& cut) {
    std::vector<Landing> ends;
    for (const Index side : SidesOf(face)) {
        if (const auto landing = Land(side, cut))
            ends.push_back(*landing);
    }
    if (ends.size() != 2 || !LeavesRoom(face, ends[0].point, ends[1].point, cut.narrowest))
        return kNone;
    if (!IsBlunt(ends[0], ends[1].point) || !IsBlunt(ends[1], ends[0].point))
        return kNone;

    const Index first = MakeNode(ends[0]);
    const Index second = MakeNode(ends[1]);
    return Connect(first, second, cut.label);
}

std::vector<Index> Mesh::SidesOf(Index face) const {
    std::vector<Index> sides{m_faces[face]};
    while (m_sides[sides.back()].next != sides.front())
        sides.push_back(m_sides[sides.back()].next);
    return sides;
}

Path Mesh::Corners(Index face) const {
    Path corners;
    for (const Index side : SidesOf(face))
        corners.push_back(Start(side));
    return corners;
}

std::vector<std::vector<Index>> Mesh::Outline(const std::vector<Index>& faces) const {
    const std::set<Index> inside(faces.begin(), faces.end());
    const auto isBorder = [&](Index side) { return !inside.contains(m_sides[Twin(side)].face); };
    std::set<Index> border;
    for (const Index face : faces)
        std::ranges::copy_if(SidesOf(face), std::inserter(border, border.end()), isBorder);

    std::vector<std::vector<Index>> rings;
    while (!border.empty()) {
        auto& ring = rings.emplace_back();
        for (Index side = *border.begin(); border.erase(side) != 0;) {
            ring.push_back(side);
            side = m_sides[side].next;
            while (!isBorder(side))
                side = m_sides[Twin(side)].next;
        }
    }
    return rings;
}

std::optional<Mesh::Landing> Mesh::Land(Index side, const Cut& cut) const {
    const double before = Cross(cut.direction, Start(side) - cut.through);
    const double after = Cross(cut.direction, End(side) - cut.through);
    if ((before > 0) == (after > 0))
        return std::nullopt;

    const double share = before / (before - after);
    const Vec point = Mix(Start(side), End(side), share);
    const Index nearer = share < 0.5 ? side : m_sides[side].next;
    if (Distance(point, Start(nearer)) <= cut.snap)
        return Landing{nearer, Start(nearer), true};
    return Landing{side, point, false};
}

bool Mesh::IsBlunt(const Landing& landing, Vec towards) const {
    constexpr double kSharpestCosine = 0.82;
    const Vec direction = Unit(towards - landing.point);
    const Vec behind = Start(landing.atNode ? m_sides[landing.side].previous : landing.side);
    return Dot(direction, Unit(End(landing.side) - landing.point)) < kSharpestCosine &&
           Dot(direction, Unit(behind - landing.point)) < kSharpestCosine;
}

bool Mesh::LeavesRoom(Index face, Vec from, Vec to, double narrowest) const {
    if (Distance(from, to) < narrowest)
        return false;
    double left = 0;
    double right = 0;
    for (const Vec corner : Corners(face)) {
        const double offset = Cross(Unit(to - from), corner - from);
        left = std::max(left, -offset);
        right = std::max(right, offset);
    }
    return std::min(left, right) >= narrowest;
}

/// Returns the side of the same face that starts at the landing.
Index Mesh::MakeNode(const Landing& landing) {
    if (landing.atNode)
        return landing.side;

    const Index node = m_nodes.size();
    m_nodes.push_back(landing.point);
    const Index rest = m_sides.size();
    const Index twin = Twin(landing.side);
    const Side own = m_sides[landing.side];
    const Side other = m_sides[twin];
    m_sides.push_back(own);
    m_sides.push_back(other);
    m_sides[rest].from = node;
    m_sides[twin].from = node;
    Chain(rest, own.next);
    Chain(landing.side, rest);
    Chain(other.previous, Twin(rest));
    Chain(Twin(rest), twin);
    return rest;
}

/// Joins the starts of two sides of a face.
Index Mesh::Connect(Index first, Index second, Index label) {
    const Side one = m_sides[first];
    const Side two = m_sides[second];
    const Index chord = m_sides.size();
    m_sides.push_back({.from = one.from, .face = one.face, .label = label});
    m_sides.push_back({.from = two.from, .face = one.face, .label = label});
    Chain(one.previous, chord);
    Chain(chord, second);
    Chain(two.previous, Twin(chord));
    Chain(Twin(chord), first);

    const Index added = m_faces.size();
    m_faces[one.face] = chord;
    m_faces.push_back(Twin(chord));
    for (const Index side : SidesOf(added))
        m_sides[side].face = added;
    return added;
}

void Mesh::Chain(Index side, Index next) {
    m_sides[side].next = next;
    m_sides[next].previous = side;
}

} // namespace SampleCity
