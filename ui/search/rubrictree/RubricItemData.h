#pragma once

#include <cstdint>

/// What an item of the rubric tree stands for. The tree keeps it as one word: from the lowest bit on, the level in two
/// bits, the two flags, and the id.
struct RubricItemData {
    enum Level : std::uint32_t { Keywords, Main, Group, Leaf };

    static constexpr RubricItemData FromWord(std::uint32_t word) {
        return {static_cast<Level>(word & 3), word >> 4, (word & 4) != 0, (word & 8) != 0};
    }

    constexpr std::uint32_t Word() const { return level | complete << 2 | disabled << 3 | id << 4; }

    Level level = Keywords;
    std::uint32_t id = 0;  ///< A row of the level's table.
    bool complete = false; ///< The branch has all its rubrics, not only the found ones.
    bool disabled = false; ///< The controller refuses the rubric. Also set on its key words.
};
