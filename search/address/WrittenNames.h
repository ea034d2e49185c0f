#pragma once

#include "search/address/HouseFinder.h"
#include "search/dictionary/DictionaryTable.h"
#include "search/dictionary/Words.h"
#include "search/structural/LinkedTable.h"

#include <cstdint>
#include <string_view>
#include <vector>

/// What is typed just as the city writes it. No name is too odd for that.
namespace UniSearch::Address {

/// The rows whose own name is these words.
std::vector<std::uint32_t> FindNamed(const Dictionary::DictionaryTable& table, const Dictionary::WordList& words,
                                     const std::vector<Dictionary::Word>& name);

/// How lists may write what the text says: "Мирная улица, 5" for "Мирная улица, 5 — офис 7" and for "Мирная улица, 5 /
/// Садовая улица, 12"; "Бор, Вербная" besides "Вербная (Бор)".
std::vector<std::wstring> TitlesOf(std::wstring_view text);

/// The streets of "[postal code, ][town, ]street".
std::vector<std::uint32_t> FindWrittenStreets(const Structural::Impl::LinkedTable& houses, std::wstring_view text);

struct WrittenHouse {
    FoundHouse house;
    std::uint32_t street;
};

/// Those of "[postal code, ][town, ]street, house". The last comma may be missing before a digit or "уч.",
/// and "д." follow it.
std::vector<WrittenHouse> FindWrittenHouses(const Structural::Impl::LinkedTable& houses, std::wstring_view text);

} // namespace UniSearch::Address
