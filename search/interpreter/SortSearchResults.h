#pragma once

#include "search/interpreter/TranslatedSearchResult.h"

#include <string_view>

namespace UniSearch::Interpreter {

/// Sorts by match score, the kind's weight, the further keys of the score record, and title. No row is read: the
/// records hold all that depends on the query's text, and the dictionary knows the order of each table's titles.
/// A caller that is done with its results moves them in.
void SortSearchResults(TranslatedSearchResults& sorted, TranslatedSearchResults results, std::wstring_view query);

} // namespace UniSearch::Interpreter
