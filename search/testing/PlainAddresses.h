#pragma once

#include "search/testing/PlainSearch.h"

#include <map>

namespace UniSearch {

struct PlainAddressHit {
    ScoreRecord score;
    bool lacksHouse = false;
};

/// The houses that a text finds by their addresses (search/RANKING.md), or the streets that lack them: each way to read
/// it is tried on each name of each street, with the words in each order. None where the text rather names a town.
std::map<const PlainRow*, PlainAddressHit> PlainAddressSearch(const std::vector<const PlainRow*>& rows,
                                                              const std::wstring& text);

} // namespace UniSearch
