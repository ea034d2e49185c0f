#pragma once

#include "search/dictionary/Words.h"

#include <string_view>
#include <vector>

namespace UniSearch::Structural::Impl {

/// "хлебный" with "магазин"
bool NamesTrade(std::u16string_view word, std::u16string_view shop);

/// The typed words as names may have them instead: "вторая Садовая" as "2 Садовая", "торговый центр Радуга" as
/// "ТЦ Радуга". The same words when there is nothing to change. Without numbers, "мкр. Вторая Речка" keeps its name.
std::vector<Dictionary::Word> InOtherWords(std::vector<Dictionary::Word> typed, Dictionary::Stemmer& stemmer,
                                           bool withNumbers = true);

/// What services are called where the stemmer doesn't see it: the noun in an adjective, as in "мебельный магазин",
/// "игрушек" and "окон" as their other forms have them, and "кредит" for "кредиты".
std::vector<Dictionary::Word> InSimplerForms(const std::vector<Dictionary::Word>& words, Dictionary::Stemmer& stemmer);

/// With "станция" for the other words that mean any stop: "остановка Вербная" may be a station.
std::vector<Dictionary::Word> InWordsForStops(std::vector<Dictionary::Word> words, Dictionary::Stemmer& stemmer);

/// What people add to a number to say "вторая": names have only the last letter, or nothing.
bool IsOrdinalEnding(std::u16string_view word);

} // namespace UniSearch::Structural::Impl
