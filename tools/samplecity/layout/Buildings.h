#pragma once

#include "tools/samplecity/layout/Obstacles.h"

namespace SampleCity {

/// Builds up each block in the character of its quarter, and lays out the schools' pitches.
void AddBuildings(City& city, const StreetPlan& plan, const Obstacles& obstacles, Random& random);

} // namespace SampleCity
