#pragma once

#include "search/dictionary/DictionaryTable.h"

#include <cstdint>
#include <optional>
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

    struct LevelRange {
        int above = 0;
        int upTo = 0;

        bool Contains(int level) const { return level > above && level <= upTo; }
    };

    const Dictionary::DictionaryTable& At(int level) const { return *levels[level].table; }

    std::vector<Level> levels; ///< The table itself first.
    std::optional<LevelRange> requiredAncestors;
};

} // namespace UniSearch::Structural::Impl
