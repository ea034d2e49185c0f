#pragma once

#include "search/dictionary/Words.h"

#include <cstddef>
#include <set>
#include <string_view>
#include <vector>

namespace UniSearch::Structural::Impl {

/// A text with more words that must match finds nothing; stop words beyond their limit are ignored.
inline constexpr std::size_t kMaxQueryWords = 32;
inline constexpr std::size_t kMaxStopWords = 15;

struct TypedWord {
    Dictionary::Word text;
    bool isStopWord = false; ///< A row is found without it.
    bool isPrefix = false;   ///< It may be the beginning of a longer word.

    bool operator==(const TypedWord&) const = default;
};

/// One way to understand a typed text. At least one of its words is no stop word.
struct Reading {
    std::vector<TypedWord> words;
    bool isUnfinished = false; ///< Nothing follows the last word.

    bool operator==(const Reading&) const = default;
};

/// A stop word that names spell in another way, or that tells a kind of place.
struct Spelling {
    std::u16string_view typed;
    std::u16string_view inNames;
    bool namesPlace;
};

/// Also for its beginning, from two letters on. Null for any other word.
const Spelling* FindSpelling(std::u16string_view word);

/// The strict reading, then the more lenient ones that differ from it. Empty when the text can find nothing.
std::vector<Reading> ReadingsOf(std::wstring_view text, const std::set<Dictionary::Word>& stopWords);

/// "лени 25": any word but a number may be cut short.
Reading WithShortWords(Reading reading);

} // namespace UniSearch::Structural::Impl
