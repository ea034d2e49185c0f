#pragma once

#include "tools/samplecity/directory/Firms.h"

namespace SampleCity {

/// Makes some organisations advertisers, with banners, discounts and logos on the map.
void AddAdverts(City& city, const TradeList& trades, Random& random);

} // namespace SampleCity
