#pragma once

#include "search/interpreter/TranslatedSearchResult.h"

#include <string_view>

class UniSearchClientCustomized;
class UniSearchContext;

/// The street and then all its houses, as if a search had found them.
UniSearch::Interpreter::TranslatedSearchResults ListStreetWithHouses(UniSearchContext& context,
                                                                     std::uint32_t streetRow);

/// The house's street alone; nothing for a house that is in none.
UniSearch::Interpreter::TranslatedSearchResults ListStreetOfHouse(UniSearchContext& context, std::uint32_t houseRow);

/// For a text that names no house of the city, though it ends with a number: the street that the rest names, unless
/// several are called so.
UniSearch::Interpreter::TranslatedSearchResults FindStreetWithoutHouse(UniSearchClientCustomized& client,
                                                                       std::wstring_view text);
