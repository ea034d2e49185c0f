#pragma once

#include "map/engine/geometry/GeoPoint.h"

#include <deque>
#include <vector>

/// The stretches and stops of a route that are drawn in one colour. Stretches that meet are joined into chains, since
/// the ends of translucent lines would show where they overlap.
class RouteLineGroup {
public:
    using Chain = std::deque<jqMap::tagGeoPoint>;

    /// Joins it to the first chain that shares an end with it. A line of fewer than two points is dropped.
    void AddLine(jqMap::GeoChain line);
    /// Joins the chains that have come to share an end.
    void MergeChains();
    const std::vector<Chain>& GetChains() const { return m_chains; }

    void AddStops(jqMap::GeoChain points) { m_stops.insert(m_stops.end(), points.begin(), points.end()); }
    const std::vector<jqMap::tagGeoPoint>& GetStops() const { return m_stops; }

private:
    std::vector<Chain> m_chains;
    std::vector<jqMap::tagGeoPoint> m_stops;
};
