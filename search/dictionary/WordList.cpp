#include "search/dictionary/WordList.h"

#include "search/dictionary/ImageReader.h"

#include <algorithm>

namespace UniSearch::Dictionary {

WordRange WordList::StartingWith(std::u16string_view start) const {
    const std::uint32_t first = FirstNotBefore(start);
    const auto end = std::partition_point(m_words.begin() + first, m_words.end(), [&](const Binary::WordRecord& word) {
        return TextOf(word).starts_with(start);
    });
    return {first, static_cast<std::uint32_t>(end - m_words.begin())};
}

WordRange WordList::Find(std::u16string_view word) const {
    const std::uint32_t found = FirstNotBefore(word);
    return found < m_words.size() && TextOf(m_words[found]) == word ? WordRange{found, found + 1} : WordRange{};
}

std::u16string_view WordList::TextOf(const Binary::WordRecord& word) const {
    const auto letters = Binary::Slice(m_letters, word.firstLetter, std::size_t{word.firstLetter} + word.length);
    return {letters.data(), letters.size()};
}

std::uint32_t WordList::FirstNotBefore(std::u16string_view text) const {
    const auto found =
        std::ranges::partition_point(m_words, [&](const Binary::WordRecord& word) { return TextOf(word) < text; });
    return static_cast<std::uint32_t>(found - m_words.begin());
}

} // namespace UniSearch::Dictionary
