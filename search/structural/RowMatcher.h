#pragma once

#include "search/structural/LinkedTable.h"
#include "search/structural/Query.h"

#include <array>
#include <cstdint>
#include <optional>
#include <span>

namespace UniSearch::Structural::Impl {

/// Judges single rows of a table: finds the best way to give each typed word a word of its own in the names of the
/// row and its ancestors.
class RowMatcher {
public:
    /// Words are looked for in the first `levels` of the table.
    RowMatcher(const LinkedTable& table, int levels, const Query& query)
        : m_table(table), m_levels(levels), m_query(query) {}

    /// Needs a place that the table has.
    std::optional<SearchHit> Match(std::uint32_t place);

private:
    using Text = std::span<const std::uint32_t>;

    /// The names that are tried together: one of the row's; its own as well when that one is an alias; and one of each
    /// ancestor's.
    enum Role : std::uint8_t { kMain, kBesideAlias, kFirstAncestor, kRoleCount = kFirstAncestor + kMaxLevels - 1 };
    static constexpr int kMaxSlots = kRoleCount * Dictionary::Binary::Posting::kMaxNameWords;
    static constexpr int kNoSlot = -1;

    /// A word of one of these names.
    struct Slot {
        int Worth(int value) const { return role < kFirstAncestor ? value : value - kAncestorLoss; }

        std::uint32_t word;
        Role role;
        bool isTaken;
        bool isOfHonour; ///< "им. В.И."
    };

    struct Name {
        int words = 0;
        std::uint32_t alias = 0;
    };

    /// For each name, how many of its words are accounted for.
    using Usage = std::array<int, kRoleCount>;

    void LoadRow(std::uint32_t place);
    void AddName(Role role, Text words, std::uint32_t alias);
    void AddOwnNameBeside(Text alias, Text ownName);
    void TryAncestorNames(int level);
    void PairFrom(std::size_t word, int valueSum);
    bool IsIgnored(const WordPattern& typed, const Slot& slot) const;

    void Judge(int valueSum);
    bool HasRequiredNames(const Usage& usage) const;
    bool HasTypedName(Role role) const;
    /// Rather than by numbers and letters alone.
    bool IsCalledByName() const;
    bool IsDisordered() const;
    void PlaceStopWords(Usage& usage, Fit& fit);
    bool IsOtherNeighbourhood() const;
    int FindSlot(const StopWordPattern& stopWord, int previous, const Usage& usage) const;
    int NextSlot(int slot) const;
    void CountLeftOver(const Usage& usage, Fit& fit) const;
    /// And one of these words.
    static bool IsFree(const Slot& slot, std::span<const Dictionary::WordRange> words);
    bool IsInside() const;

    const LinkedTable& m_table;
    const int m_levels;
    const Query& m_query;

    std::array<Text, kMaxLevels> m_texts;
    bool m_isOutsideDefaultRow = false;
    bool m_beginsRubric = false;
    bool m_listsThings = false; ///< A rubric such as "Бани и сауны".
    std::array<Name, kRoleCount> m_names;
    std::array<Slot, kMaxSlots> m_slots;
    int m_slotCount = 0;
    std::array<int, kMaxQueryWords> m_slotOfWord;
    int m_pairingsLeft = 0;
    std::optional<SearchHit> m_best;
};

} // namespace UniSearch::Structural::Impl
