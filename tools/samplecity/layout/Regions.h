#pragma once

#include "tools/samplecity/layout/StreetPlan.h"

namespace SampleCity {

/// Adds the settlements, the districts and the microdistricts, and tells each block its district.
void AddRegions(City& city, StreetPlan& plan, const Terrain& terrain, const Profile& profile, Random& random);

} // namespace SampleCity
