#pragma once

#include <cstdint>

class CHelpSvc;
class City;

// An advertiser's articles, which the help viewer shows. False for an organisation that has none. They need no window
// of the city.

bool ShowOrgAdArticle(City& city, CHelpSvc& viewer, std::uint32_t org);
bool ShowOrgDiscountArticle(City& city, CHelpSvc& viewer, std::uint32_t org);
