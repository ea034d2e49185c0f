#pragma once

#include "search/dictionary/Words.h"
#include "search/structural/SearchHit.h"

#include <set>
#include <string>
#include <vector>

namespace UniSearch {

struct PlainRow {
    int weight = 0;
    std::uint32_t row = 0;
    std::wstring title;
    std::wstring text;                                ///< Its own name as it is written.
    std::vector<std::vector<Dictionary::Word>> names; ///< Its own, then its aliases.
    const PlainRow* parent = nullptr;
    bool isRubric = false;
    bool isFirm = false;
    bool isTown = false;
    bool isOutsideDefaultCity = false;
};

struct PlainHit {
    const PlainRow* row;
    ScoreRecord score;
    std::uint32_t alias;
};

/// search/RANKING.md, read word for word and tried on every row without any index. The hits are sorted.
/// Rows of one weight are one table.
std::vector<PlainHit> PlainSearch(const std::vector<const PlainRow*>& rows, const std::wstring& text,
                                  const std::set<std::wstring>& stopWords, bool wordForms);

} // namespace UniSearch
