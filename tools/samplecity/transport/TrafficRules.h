#pragma once

#include "tools/samplecity/Random.h"
#include "tools/samplecity/model/City.h"

namespace SampleCity {

/// The edges of the city's roads, with their speed limits, closures, forbidden turns and described maneuvers.
Traffic MakeTraffic(const City& city, Random& random);

/// For each junction the first edge that leaves it, and a last entry behind all edges.
std::vector<Index> FirstEdges(const std::vector<Edge>& edges);

} // namespace SampleCity
