#pragma once

#include "tools/samplecity/layout/RoadGraph.h"

namespace SampleCity {

/// Puts monuments and fountains on squares, in parks and on roundabouts, and lists some old houses as sights.
void AddSights(City& city, const StreetPlan& plan, const RoadGraph& graph, Random& random);

} // namespace SampleCity
