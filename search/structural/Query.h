#pragma once

#include "search/dictionary/WordList.h"
#include "search/structural/Reading.h"
#include "search/structural/Scoring.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <span>
#include <string_view>
#include <vector>

namespace UniSearch::Structural::Impl {

/// The words of the dictionary that a typed word may stand for.
class WordPattern {
public:
    /// Without a stemmer, other forms of the word do not match.
    WordPattern(const TypedWord& typed, const Dictionary::WordList& words, Dictionary::Stemmer* stemmer);

    int Letters() const { return m_letters; }
    bool IsNumber() const { return m_isNumber; }
    bool IsBehind() const { return m_isBehind; }
    /// Unlike the numbers and single letters of houses, which every street has.
    bool IsNameLike() const { return m_letters > 1 && !m_isNumber; }
    /// No word outside this range matches.
    Dictionary::WordRange Candidates() const { return m_candidates; }

    bool IsBeginningOf(std::uint32_t word) const { return ValueOf(word) == kBeginningValue; }

    /// What it is worth to match that word; 0 when it does not.
    int ValueOf(std::uint32_t word) const {
        if (!m_candidates.Contains(word))
            return 0;
        if (m_whole.Contains(word))
            return kWholeWordValue;
        const Dictionary::Binary::WordRecord& record = (*m_words)[word];
        if (m_stemLength != 0 && record.stemLength == m_stemLength)
            return m_continued.Contains(word)
                       ? kStemValue
                       : kStemValue - std::min(std::abs(record.length - m_letters), kMostEndingLoss);
        return m_longer.Contains(word) ? kBeginningValue : 0;
    }

private:
    const Dictionary::WordList* m_words;
    int m_letters;
    bool m_isNumber, m_isBehind;
    std::size_t m_stemLength = 0;
    Dictionary::WordRange m_whole, m_longer, m_candidates;
    Dictionary::WordRange m_continued; ///< The words that begin with this one, may it be cut short or not.
};

/// The words of the dictionary that a typed stop word accounts for.
struct StopWordPattern {
    bool MatchesAnywhere(std::uint32_t word) const { return anywhere.Contains(word) || placeWord.Contains(word); }

    /// With the value of the word that it accounts for, or 0 when the names have none.
    void AddTo(Fit& fit, int value) const {
        const bool isMissed = value == 0;
        fit.AddWord(value, isMissed ? 0 : static_cast<int>(place.size()));
        fit.missedStopWords += isMissed && !isEnding;
        fit.missedStopWordsLoss += isMissed ? lossIfMissed : 0;
    }

    std::size_t wordsBefore = 0; ///< How many of the words that must match were typed before it.
    Dictionary::WordRange anywhere;
    Dictionary::WordRange nextInName;   ///< Only right behind the word typed before it: "12 д", but not "д 12".
    Dictionary::WordRange nextAnywhere; ///< The same in any name, so "2-ая" is "2-я" in that of a house's street.
    Dictionary::WordRange placeWord;    ///< "улица" for "ул".
    std::u16string_view place;          ///< That word; empty unless it tells what kind of place is wanted.
    int lossIfMissed = 0;
    bool isEnding = false; ///< That of a number.
};

/// A reading, looked up in the dictionary.
struct Query {
    Query(const Reading& reading, const Dictionary::WordList& dictionary, Dictionary::Stemmer* stemmer);

    /// Whether the name begins with the text. Its last word may be cut short while nothing follows it.
    bool Begins(std::span<const std::uint32_t> name) const;

    std::vector<WordPattern> words;
    std::vector<StopWordPattern> stopWords;
    std::vector<Dictionary::WordRange> typedWords; ///< All of them.
    int letters = 0;                               ///< Of all the words, stop words aside.
    bool isUnfinished = false;
    bool onlyWholeNames = false;
    bool isRubricLikely = false; ///< If one begins with the text.
};

} // namespace UniSearch::Structural::Impl
