#pragma once

#include "tools/samplecity/geometry/Path.h"

#include <optional>

namespace SampleCity {

/// A rectangle cut into convex faces by straight lines. Neighbouring faces share their nodes, so lines meet only there.
class Mesh {
public:
    /// An edge as one of its two faces has it. The sides of a face run clockwise.
    struct Side {
        Index from = 0;
        Index next = 0;
        Index previous = 0;
        /// kNone outside the rectangle.
        Index face = kNone;
        /// The `Cut::label` that made the edge; kNone on the rectangle.
        Index label = kNone;
    };

    struct Cut {
        Vec through;
        Vec direction;
        Index label = 0;
        /// An end that falls this near to a node moves onto it.
        double snap = 0;
        /// No narrower face is cut off.
        double narrowest = 0;
    };

    Mesh(Vec low, Vec high);

    /// Cuts a face in two and returns the new half. Returns kNone and changes nothing when the line misses the face
    /// or would leave a sliver or a sharp corner.
    Index Split(Index face, const Cut& cut);

    Index FaceCount() const { return m_faces.size(); }
    const std::vector<Vec>& Nodes() const { return m_nodes; }
    /// The two sides of an edge are neighbours here: see `Twin`.
    const std::vector<Side>& Sides() const { return m_sides; }
    static Index Twin(Index side) { return side ^ 1; }
    Vec Start(Index side) const { return m_nodes[m_sides[side].from]; }
    Vec End(Index side) const { return Start(Twin(side)); }
    std::vector<Index> SidesOf(Index face) const;
    Path Corners(Index face) const;

    /// The rings of sides around a set of faces; those of holes run anticlockwise.
    std::vector<std::vector<Index>> Outline(const std::vector<Index>& faces) const;

private:
    /// Where a cut meets a side: at its start, or else within it.
    struct Landing {
        Index side = 0;
        Vec point;
        bool atNode = false;
    };

    std::optional<Landing> Land(Index side, const Cut& cut) const;
    bool IsBlunt(const Landing& landing, Vec towards) const;
    bool LeavesRoom(Index face, Vec from, Vec to, double narrowest) const;
    Index MakeNode(const Landing& landing);
    Index Connect(Index first, Index second, Index label);
    void Chain(Index side, Index next);

    std::vector<Vec> m_nodes;
    std::vector<Side> m_sides;
    /// One side of each face.
    std::vector<Index> m_faces;
};

} // namespace SampleCity
