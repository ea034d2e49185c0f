#pragma once

#include "search/structural/SearchHit.h"

#include <algorithm>
#include <cstdint>

/// The arithmetic of search/RANKING.md.
namespace UniSearch::Structural::Impl {

inline constexpr int kWholeWordValue = 100;
inline constexpr int kStemValue = 97;
inline constexpr int kAncestorLoss = 2;

constexpr int PrefixValue(int typedLetters, int wordLetters) {
    constexpr int kBase = 62;
    constexpr int kRange = 27;
    return kBase + kRange * typedLetters / std::max(wordLetters, typedLetters);
}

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
    int missedPlaceWords = 0; ///< Of those.
    bool isByAlias = false;
    bool isDisordered = false;
    bool putsLastNumberEarlier = false;
    bool isOutsideDefaultRow = false;
};

// The widths of the fields of a hit's order.
inline constexpr int kMissedBits = 4;
inline constexpr int kLeftOverBits = 7;
inline constexpr int kAncestorLeftOverBits = 6;
inline constexpr int kRemotenessBits = 13;

/// A fit that is worse in any respect never gets a better record.
inline ScoreRecord ScoreOf(const Fit& fit, bool isUnfinished) {
    constexpr int kMaxLeftOverLoss = 4;
    // Above this, callers cut off the weaker hits, among them the longer words that the user may yet be typing.
    constexpr int kUnfinishedCeiling = 90;

    const int fullScore = fit.valueSum / fit.letters - std::min(fit.leftOverWords, kMaxLeftOverLoss) - fit.isByAlias;
    // The text seems to ask for another kind of thing; the house that a number may mean loses through its street.
    const int doubt = fit.missedPlaceWords + (fit.putsLastNumberEarlier ? kAncestorLoss : 0);
    const int inAncestors = std::min(fit.leftOverInAncestors, (1 << kAncestorLeftOverBits) - 1);
    return {.missedStopWords = fit.missedStopWords,
            .matchScore = (isUnfinished ? std::min(fullScore, kUnfinishedCeiling) : fullScore) - doubt,
            .disorder = fit.isDisordered,
            .leftOverWords = fit.leftOverWords,
            .remoteness =
                ((kWholeWordValue - fullScore) << kAncestorLeftOverBits | inAncestors) << 1 | fit.isOutsideDefaultRow};
}

/// The match score and the further keys as one number, the better the smaller.
inline std::uint32_t OrderOf(const ScoreRecord& score) {
    std::uint32_t order = kWholeWordValue - score.matchScore;
    order = order << kMissedBits | score.missedStopWords;
    order = order << 1 | score.disorder;
    order = order << kLeftOverBits | score.leftOverWords;
    return order << kRemotenessBits | score.remoteness;
}

} // namespace UniSearch::Structural::Impl
