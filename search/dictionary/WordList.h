#pragma once

#include "search/dictionary/ImageFormat.h"

#include <cstdint>
#include <span>
#include <string_view>

namespace UniSearch::Dictionary {

/// Consecutive word numbers.
struct WordRange {
    std::uint32_t first = 0;
    std::uint32_t end = 0;

    bool Contains(std::uint32_t word) const { return word - first < end - first; }
    bool IsEmpty() const { return first == end; }
};

/// The sorted words of all tables. A word is known by its number in this list.
class WordList {
public:
    WordList() = default;
    WordList(std::span<const char16_t> letters, std::span<const Binary::WordRecord> words)
        : m_letters(letters), m_words(words) {}

    WordRange StartingWith(std::u16string_view start) const;
    /// The one word, or an empty range.
    WordRange Find(std::u16string_view word) const;

    /// Empty for a number that the list lacks.
    std::u16string_view TextOf(std::uint32_t word) const {
        return word < m_words.size() ? TextOf(m_words[word]) : std::u16string_view();
    }
    /// Only for the numbers of a range that this list gave.
    const Binary::WordRecord& operator[](std::uint32_t word) const { return m_words[word]; }

private:
    std::u16string_view TextOf(const Binary::WordRecord& word) const;
    std::uint32_t FirstNotBefore(std::u16string_view text) const;

    std::span<const char16_t> m_letters;
    std::span<const Binary::WordRecord> m_words;
};

} // namespace UniSearch::Dictionary
