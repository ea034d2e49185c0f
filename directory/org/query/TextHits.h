#pragma once

#include "directory/org/query/OrgQuery.h"

#include <unordered_map>

class City;

/// The match scores of organisations, by their rows.
using TextScores = std::unordered_map<std::uint32_t, int>;

// The text search with word forms. Both find nothing in a city whose dictionary is missing or damaged.

/// Every hit, however many there are.
TextScores FindOrgsByText(City& city, const std::wstring& text);
std::vector<FoundRubric> FindRubricsByText(City& city, const std::wstring& text);
