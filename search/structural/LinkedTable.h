#pragma once

#include "search/dictionary/DictionaryUnit.h"
#include "search/structural/IMainSearch.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace UniSearch::Structural::Impl {

/// A row, its parent and its grandparent.
inline constexpr int kMaxLevels = 3;

/// A table with its ancestors, and what IMainSearch was told about them.
struct LinkedTable {
    struct Level {
        const Dictionary::DictionaryTable* table = nullptr;
        std::uint32_t defaultRow = 0;
        bool ignoresLetters = false; ///< As an ancestor, it matches no single letter.
    };

    bool IsMeantBy(std::u16string_view placeWord) const { return !placeWord.empty() && placeWord == place; }
    const Dictionary::DictionaryTable& At(int level) const { return *levels[level].table; }

    std::shared_ptr<const Dictionary::Binary::Impl::DictionaryUnit> unit;
    std::vector<Level> levels;                     ///< The table itself first.
    std::u16string_view place;                     ///< What its rows are, where people say that and the names don't.
    std::vector<Dictionary::WordRange> placeWords; ///< kPlaceWords
    Dictionary::WordRange honour;                  ///< kHonour
    bool holdsRubrics = false;
    Dictionary::WordRange conjunction; ///< "и" in the names of rubrics.
    WrittenAddresses written;          ///< Only for a table of houses.
};

} // namespace UniSearch::Structural::Impl
