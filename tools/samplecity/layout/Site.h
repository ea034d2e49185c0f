#pragma once

#include "tools/samplecity/layout/Obstacles.h"

namespace SampleCity {

/// A rectangle of land.
struct Plot {
    Vec centre;
    /// Along its width; the front is on the left of it.
    Vec axis;
    double halfWidth = 0;
    double halfDepth = 0;

    Vec At(Vec local) const { return centre + axis * local.x + Right(axis) * local.y; }
    /// How far it reaches from its centre in a direction.
    double Reach(Vec direction) const {
        return halfWidth * std::abs(Dot(axis, direction)) + halfDepth * std::abs(Cross(axis, direction));
    }
};

/// A block while it is being built up. It hands out plots that overlap neither each other nor any obstacle.
class Site {
public:
    Site(const Block& block, const Obstacles& obstacles);

    /// From the block's centre to its farthest corner.
    double Radius() const { return m_radius; }

    /// Takes the plot if it is free, with `gap` to spare from the other plots.
    bool Claim(const Plot& plot, double gap);

private:
    const Block& m_block;
    double m_radius = 0;
    std::vector<Strip> m_strips;
    std::vector<Plot> m_plots;
};

} // namespace SampleCity
