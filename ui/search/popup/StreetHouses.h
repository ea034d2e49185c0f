#pragma once

#include "search/interpreter/TranslatedSearchResult.h"

#include <string_view>

class UniSearchClientCustomized;
class UniSearchContext;

/// The street and then all its houses, as if a search had found them.
UniSearch::Interpreter::TranslatedSearchResults ListStreetWithHouses(UniSearchContext& context,
                                                                     std::uint32_t streetRow);

/// 0 for a house that is in none.
std::uint32_t FindStreetOfHouse(UniSearchContext& context, std::uint32_t houseRow);
UniSearch::Interpreter::TranslatedSearchResults ListStreet(UniSearchContext& context, std::uint32_t streetRow);

/// For a text that ends with a house number: the streets that the rest names best, of equal names all.
UniSearch::Interpreter::TranslatedSearchResults FindStreetsBesideNumber(UniSearchClientCustomized& client,
                                                                        std::wstring_view text);

/// What the text finds. If that is no more than a rubric called like a part of it, a house that the city lacks gives
/// its street, unless several are called so.
UniSearch::Interpreter::TranslatedSearchResults SearchOrFindStreet(UniSearchClientCustomized& client,
                                                                   std::wstring_view text);
