#pragma once

#include "search/address/AddressWords.h"

/// Tells people from villages: "Д. Петров" from "Д. Троицкое".
namespace UniSearch::Address {

/// "Иванов", "Садыкова", "Черных" or "Сидоренко", as hardly any село ends.
bool IsSurname(std::u16string_view word);
/// Marks the letters that are cut short words rather than types of villages. So far those are marked that are capitals
/// in a text with small letters. With one case, the text has either none of these or nothing else.
void MarkInitials(std::vector<Token>& tokens, bool isOneCase);

} // namespace UniSearch::Address
