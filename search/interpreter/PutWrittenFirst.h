#pragma once

#include "search/interpreter/TranslatedSearchResult.h"

#include <string_view>

namespace UniSearch::Interpreter {

/// Of the places among sorted results, those that are called as the text is written come before the others, and then
/// the houses that it names surely. What is no place stays where it is.
void PutWrittenFirst(TranslatedSearchResults& results, std::wstring_view text);

/// Whether the text is the street without its "улица". "Горная" says nothing of "Бор, Горная улица".
bool IsShortFor(std::wstring_view text, std::wstring street);

} // namespace UniSearch::Interpreter
