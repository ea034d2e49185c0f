#pragma once

#include "tools/samplecity/Profile.h"
#include "tools/samplecity/Random.h"
#include "tools/samplecity/words/Trades.h"

namespace SampleCity {

/// The trade of each rubric of the third level.
using TradeList = std::vector<const Trade*>;

TradeList AddRubrics(Directory& directory);

/// Adds the organisations, sorted, and shares the profile's branches out among them. One gets none.
void AddOrganisations(Directory& directory, const TradeList& trades, const Profile& profile, Random& random);

} // namespace SampleCity
