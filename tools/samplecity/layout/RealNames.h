#pragma once

#include "tools/samplecity/layout/StreetPlan.h"

namespace SampleCity {

std::wstring InventRealTown(Random& random);

/// Names all places anew, as in towns that have grown for centuries: villages are called like each other, streets and
/// neighbourhoods like villages, and many houses have more than a number. The streets must have their houses, but no
/// traffic yet.
void GiveRealNames(City& city, const StreetPlan& plan, const Terrain& terrain, Random& random);

/// Before the firms have branches.
void GiveRealNames(std::vector<Organisation>& firms, Random& random);

} // namespace SampleCity
