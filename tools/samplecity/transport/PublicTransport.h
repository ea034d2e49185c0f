#pragma once

#include "tools/samplecity/layout/StreetPlan.h"

namespace SampleCity {

/// Adds routes with their stops along the major roads, and a suburban train. The roads must have their edges.
void AddPublicTransport(City& city, const StreetPlan& plan, const Profile& profile, Random& random);

} // namespace SampleCity
