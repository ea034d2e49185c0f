#pragma once

#include "search/dictionary/WordList.h"
#include "search/structural/Reading.h"
#include "search/structural/Scoring.h"

#include <cstdint>
#include <vector>

namespace UniSearch::Structural::Impl {

/// The words of the dictionary that a typed word may stand for.
class WordPattern {
public:
    /// Without a stemmer, other forms of the word do not match.
    WordPattern(const TypedWord& typed, const Dictionary::WordList& words, Dictionary::Stemmer* stemmer);

    int Letters() const { return m_letters; }
    /// Unlike the numbers and single letters of houses, which every street has.
    bool IsNameLike() const { return m_isNameLike; }
    /// No word outside this range matches.
    Dictionary::WordRange Candidates() const { return m_candidates; }

    /// What it is worth to match that word; 0 when it does not.
    int ValueOf(std::uint32_t word) const {
        if (!m_candidates.Contains(word))
            return 0;
        if (m_whole.Contains(word))
            return kWholeWordValue;
        const Dictionary::Binary::WordRecord& record = (*m_words)[word];
        if (m_stemLength != 0 && record.stemLength == m_stemLength)
            return kStemValue;
        return m_longer.Contains(word) ? PrefixValue(m_letters, record.length) : 0;
    }

private:
    const Dictionary::WordList* m_words;
    int m_letters;
    bool m_isNameLike;
    std::size_t m_stemLength = 0;
    Dictionary::WordRange m_whole, m_longer, m_candidates;
};

/// The words of the dictionary that a typed stop word accounts for.
struct StopWordPattern {
    bool MatchesAnywhere(std::uint32_t word) const { return anywhere.Contains(word) || placeWord.Contains(word); }

    std::size_t wordsBefore = 0; ///< How many of the words that must match were typed before it.
    Dictionary::WordRange anywhere;
    Dictionary::WordRange nextInName; ///< Only right behind the word typed before it: "12 д", but not "д 12".
    Dictionary::WordRange placeWord;  ///< "улица" for "ул".
    int placeLetters = 0;             ///< Of that word; 0 unless the stop word tells what kind of place is wanted.
};

/// A reading, looked up in the dictionary.
struct Query {
    Query(const Reading& reading, const Dictionary::WordList& dictionary, Dictionary::Stemmer* stemmer);

    std::vector<WordPattern> words;
    std::vector<StopWordPattern> stopWords;
    int letters = 0; ///< Of all the words, stop words aside.
    bool isUnfinished = false;
    bool endsWithNumber = false;
};

} // namespace UniSearch::Structural::Impl
