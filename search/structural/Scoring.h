#pragma once

#include "search/structural/SearchHit.h"

#include <algorithm>
#include <cstdint>

/// The arithmetic of search/RANKING.md.
namespace UniSearch::Structural::Impl {

inline constexpr int kWholeWordValue = 100;
inline constexpr int kStemValue = 99;
/// For endings of different length: "муза" is hardly a form of "музеи".
inline constexpr int kMostEndingLoss = 3;
inline constexpr int kBeginningValue = 85;
inline constexpr int kAncestorLoss = 2;

/// How the typed words lie on the names of a row.
struct Fit {
    void AddWord(int value, int wordLetters) {
        valueSum += value * wordLetters;
        letters += wordLetters;
    }

    int valueSum = 0; ///< Each word's value, once for each of its letters.
    int letters = 0;
    int leftOverWords = 0;
    int leftOverInAncestors = 0;
    int missedStopWords = 0;
    int missedStopWordsLoss = 0;
    bool isByAlias = false;
    bool isInside = false;   ///< The row's name doesn't begin with the typed words as they stand.
    bool isCutShort = false; ///< The last word is only the beginning of one in the names.
    bool isDisordered = false;
    bool isOtherPlace = false; ///< Than that whose number is typed.
    bool beginsRubric = false;
    bool isOutsideDefaultRow = false;
    bool isOfOtherType = false; ///< Untyped, that would be an "улица".
    bool isByway = false;       ///< Whose type is missing in the text.
};

// The widths of the fields of a hit's order.
inline constexpr int kMissedBits = 4;
inline constexpr int kInexactnessBits = 5;
inline constexpr int kAncestorLeftOverBits = 6;
inline constexpr int kRemotenessBits = 15;

/// A fit that is worse in any respect never gets a better record.
inline ScoreRecord ScoreOf(const Fit& fit, bool isUnfinished) {
    constexpr int kMaxLeftOverLoss = 2;
    // Above 90, callers cut off the weaker hits, among them the longer words that the user may yet be typing.
    constexpr int kUnfinishedLoss = 10;

    const int wordScore = fit.valueSum / fit.letters;
    // Part of an alias means less than part of a name: "заправка картриджей" is no filling station.
    const int aliasLoss = fit.isByAlias ? 1 + (fit.leftOverWords != 0) : 0;
    // As long as the last word is typed, nobody can tell what would be left over.
    const int leftOverLoss = fit.isCutShort ? 0 : std::min(fit.leftOverWords, kMaxLeftOverLoss);
    const int nameScore = fit.beginsRubric ? kWholeWordValue : wordScore - leftOverLoss - fit.isInside;
    // The text seems to ask for another kind of thing.
    const int doubt = fit.missedStopWordsLoss + fit.isByway;
    const int inAncestors = std::min(fit.leftOverInAncestors, (1 << kAncestorLeftOverBits) - 1);
    return {.missedStopWords = fit.missedStopWords,
            .matchScore = nameScore - aliasLoss - doubt - (isUnfinished ? kUnfinishedLoss : 0),
            .disorder = fit.isDisordered,
            .inexactness = kWholeWordValue - wordScore,
            .remoteness = (fit.leftOverWords << kAncestorLeftOverBits | inAncestors) << 2 |
                          fit.isOutsideDefaultRow << 1 | fit.isOfOtherType};
}

/// Whether the text may be the whole name, with its town or without.
inline bool MayBeWholeName(const ScoreRecord& score) {
    constexpr int kOrdinalEnding = 1; // The "го" of "8-го".
    return score.inexactness <= kAncestorLoss && score.remoteness >> (kAncestorLeftOverBits + 2) <= kOrdinalEnding;
}

/// The match score and the further keys as one number, the better the smaller.
inline std::uint32_t OrderOf(const ScoreRecord& score) {
    std::uint32_t order = kWholeWordValue - score.matchScore;
    order = order << kMissedBits | score.missedStopWords;
    order = order << 1 | score.disorder;
    order = order << kInexactnessBits | score.inexactness;
    return order << kRemotenessBits | score.remoteness;
}

} // namespace UniSearch::Structural::Impl
