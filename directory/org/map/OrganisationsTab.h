#pragma once

#include "directory/org/map/TabInfoFilters.h"

class City;

/// The text of a callout's tab that lists what the filter holds, each name as a link.
std::wstring MakeOrganisationsTabHtml(City& city, const DirectoryOrg::MapInfoController::TabInfoFilterBase& filter);

/// The row of the organisation that such a link names; 0 for any other text.
std::uint32_t ParseOrganisationLink(std::wstring_view link);
