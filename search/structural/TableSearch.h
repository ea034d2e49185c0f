#pragma once

#include "search/structural/IMainSearch.h"
#include "search/structural/LinkedTable.h"
#include "search/structural/Query.h"

#include <vector>

namespace UniSearch::Structural::Impl {

/// Adds the table's hits: all of them, or exactly the best ones within the options' limit. False when it has none.
bool SearchTable(const LinkedTable& table, const Query& query, const SearchQueryOptions& options,
                 std::vector<SearchHit>& hits);

} // namespace UniSearch::Structural::Impl
