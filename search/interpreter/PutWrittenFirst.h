#pragma once

#include "search/interpreter/TranslatedSearchResult.h"

#include <string_view>

namespace UniSearch::Interpreter {

/// Of the places among sorted results, those that are called as the text says come before the others, and then the
/// houses that it names surely. What is no place stays where it is.
void PutWrittenFirst(TranslatedSearchResults& results, std::wstring_view text);

/// Whether the text is the name with its words in any order and its type cut short. It may tell the kind besides, as
/// "мкр Донская" does, and leave out the "улица" of a street and the "станция" of a stop.
bool IsCalled(std::wstring_view text, std::wstring_view name, std::wstring_view kind, bool isStop = false);

} // namespace UniSearch::Interpreter
