#pragma once

#include "search/interpreter/TranslatedSearchResult.h"

#include <cstdint>

class UniSearchContext;

/// The street and then all its houses, as if a search had found them.
UniSearch::Interpreter::TranslatedSearchResults ListStreetWithHouses(UniSearchContext& context,
                                                                     std::uint32_t streetRow);
