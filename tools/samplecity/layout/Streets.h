#pragma once

#include "tools/samplecity/layout/RoadGraph.h"

namespace SampleCity {

/// Strings the links that continue one another into streets and names them. Afterwards each link but the driveways
/// knows its street and runs along it, away from the centre.
void AddStreets(City& city, RoadGraph& graph, const StreetPlan& plan, Random& random);

/// Gives a name to the bridge of each street that has one. The city has its roads by then.
void NameBridges(City& city);

} // namespace SampleCity
