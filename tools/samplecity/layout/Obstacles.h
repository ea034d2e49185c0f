#pragma once

#include "tools/samplecity/geometry/Grid.h"
#include "tools/samplecity/layout/RoadGraph.h"

namespace SampleCity {

/// The ground within `margin` of a segment.
struct Strip {
    Vec from;
    Vec to;
    double margin = 0;
};

/// The ground that is taken: by the roads, the railway, the river and whatever is added.
class Obstacles {
public:
    Obstacles(const RoadGraph& graph, const StreetPlan& plan);

    void Add(const Path& path, double margin);

    /// The strips that may reach into the circle.
    std::vector<Strip> Near(Vec centre, double radius) const;
    bool IsFree(Vec centre, double radius) const;

    /// A natural-looking ring around a free point, of about that radius, that keeps `gap` away from all obstacles.
    Path GrowPatch(Vec centre, double radius, double gap, Random& random) const;

private:
    std::vector<Strip> m_strips;
    Grid<Index> m_grid{100};
};

} // namespace SampleCity
