#pragma once

#include "tools/samplecity/model/City.h"

namespace SampleCity {

/// The first dwelling that only its one address refers to.
Index FindQuietHouse(const City& city);

/// Takes a building off the map, so that those after it move up by one. Its addresses stay in the directory.
void Demolish(City& city, Index building);

} // namespace SampleCity
