#pragma once

#include "tools/samplecity/directory/Firms.h"

namespace SampleCity {

/// Gives each organisation its `branchCount` branches, in buildings that suit its trade, with contacts and hours.
void AddBranches(City& city, const TradeList& trades, Random& random);

/// Moves small firms that do not advertise into one building until it holds a hundred.
void CrowdOneBuilding(City& city);

} // namespace SampleCity
