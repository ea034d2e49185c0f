#pragma once

#include "tools/samplecity/Random.h"
#include "tools/samplecity/model/City.h"

namespace SampleCity {

/// Numbers the buildings along their nearest streets: odd on the left, even on the right.
void AddAddresses(City& city, Random& random);

} // namespace SampleCity
