#pragma once

#include <cstdint>
#include <tuple>

namespace UniSearch {

namespace Dictionary {
class DictionaryTable;
}

/// How well a row answers a query (search/RANKING.md). All but the match score count faults, so zeros are neutral.
struct ScoreRecord {
    int missedStopWords = 0; ///< Typed, but not in the row's names.
    int matchScore = 0;      ///< From 0 to 100.
    int disorder = 0;        ///< 1 when the words were typed in another order than the names have them.
    int inexactness = 0;     ///< How much the words differ from those of the names.
    int remoteness = 0;      ///< What tells apart the rows that are alike in all of the above.

    /// Orders hits of one score and kind, the better first.
    auto FurtherKeys() const { return std::tuple(missedStopWords, disorder, inexactness, remoteness); }

    bool operator==(const ScoreRecord&) const = default;
};

struct SearchHit {
    ScoreRecord score;
    const Dictionary::DictionaryTable* table = nullptr;
    std::uint32_t row = 0;
    std::uint32_t alias = 0;   ///< Which of the row's aliases matched, from 1; 0 for its own name.
    bool isWithinText = false; ///< The text says more than the row's names do.
    bool lacksHouse = false;   ///< A street or town, for want of the house that is typed.
    bool isSure = false;       ///< The text names the address exactly, if not always the house.
};

} // namespace UniSearch
