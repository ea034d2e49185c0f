#include "search/structural/RowMatcher.h"

#include "search/structural/Wording.h"

#include <algorithm>
#include <utility>

namespace UniSearch::Structural::Impl {
namespace {

using namespace Dictionary::Binary;

/// How many ways to pair typed words with those of a row's names are tried.
constexpr int kMostPairings = 1000;

/// Visits a row's own name with the number 0, then its aliases.
void ForEachName(std::span<const std::uint32_t> text, const auto& visit) {
    for (std::uint32_t alias = 0;; ++alias) {
        std::size_t length = 0;
        while (length < text.size() && text[length] != kNextName)
            ++length;
        visit(text.first(std::min<std::size_t>(length, Posting::kMaxNameWords)), alias);
        if (length == text.size())
            return;
        text = text.subspan(length + 1);
    }
}

/// Among the matches of one row, the smaller the better: an alias must gain something to be named.
auto Preference(const SearchHit& hit) {
    return std::tuple(-hit.score.matchScore, hit.score.missedStopWords, hit.alias != 0, OrderOf(hit.score));
}

} // namespace

std::optional<SearchHit> RowMatcher::Match(std::uint32_t place) {
    LoadRow(place);
    m_best.reset();
    Text ownName;
    ForEachName(m_texts.front(), [&](Text name, std::uint32_t alias) {
        m_slotCount = 0;
        AddName(kMain, name, alias);
        m_beginsRubric = alias == 0 && m_query.isRubricLikely && m_table.holdsRubrics && m_query.Begins(name);
        m_listsThings = alias == 0 && std::ranges::any_of(
                                          name, [&](std::uint32_t word) { return m_table.conjunction.Contains(word); });
        if (alias == 0)
            ownName = name;
        else
            AddOwnNameBeside(name, ownName);
        TryAncestorNames(1);
    });
    if (m_best)
        m_best->row = m_table.At(0).Entry(place).row;
    return m_best;
}

void RowMatcher::LoadRow(std::uint32_t place) {
    m_texts = {};
    m_isOutsideDefaultRow = false;
    for (int level = 0; level < std::ssize(m_table.levels) && place < m_table.At(level).RowCount(); ++level) {
        const std::uint32_t defaultRow = m_table.levels[level].defaultRow;
        const EntryRecord& entry = m_table.At(level).Entry(place);
        if (level < m_levels)
            m_texts[level] = m_table.At(level).Text(place);
        m_isOutsideDefaultRow |= defaultRow != 0 && entry.row != defaultRow;
        place = entry.parentPlace;
        // Neighbourhoods lie in the main town.
        if (!m_table.At(level).GetParent() && level + 1 < std::ssize(m_table.levels))
            place = m_table.At(level + 1).PlaceOf(m_table.levels[level + 1].defaultRow);
    }
}

void RowMatcher::AddName(Role role, Text words, std::uint32_t alias) {
    const Dictionary::WordList& dictionary = m_table.unit->GetWords();
    const bool honours = !m_table.honour.IsEmpty() &&
                         std::ranges::any_of(words, [&](std::uint32_t word) { return m_table.honour.Contains(word); });
    m_names[role] = {static_cast<int>(words.size()), alias};
    for (const std::uint32_t word : words)
        m_slots[m_slotCount++] = {word, role, false, honours && dictionary.TextOf(word).size() <= kHonour.size()};
}

void RowMatcher::AddOwnNameBeside(Text alias, Text ownName) {
    AddName(kBesideAlias, ownName, 0);
    // A word that both have must not serve twice.
    for (int slot = m_names[kMain].words; slot < m_slotCount; ++slot)
        m_slots[slot].isTaken = std::ranges::find(alias, m_slots[slot].word) != alias.end();
}

void RowMatcher::TryAncestorNames(int level) {
    if (level == m_levels) {
        m_pairingsLeft = kMostPairings;
        return PairFrom(0, 0);
    }
    const int slotCount = m_slotCount;
    ForEachName(m_texts[level], [&](Text name, std::uint32_t alias) {
        m_slotCount = slotCount;
        AddName(static_cast<Role>(kFirstAncestor + level - 1), name, alias);
        TryAncestorNames(level + 1);
    });
}

void RowMatcher::PairFrom(std::size_t word, int valueSum) {
    if (word == m_query.words.size())
        return Judge(valueSum);
    const WordPattern& pattern = m_query.words[word];
    for (int index = 0; index < m_slotCount; ++index) {
        Slot& slot = m_slots[index];
        const int value = pattern.ValueOf(slot.word);
        if (value == 0 || slot.isTaken || m_pairingsLeft <= 0 || IsIgnored(pattern, slot) ||
            (pattern.IsBehind() && index != NextSlot(m_slotOfWord[word - 1])))
            continue;
        --m_pairingsLeft;
        slot.isTaken = true;
        m_slotOfWord[word] = index;
        PairFrom(word + 1, valueSum + slot.Worth(value) * pattern.Letters());
        slot.isTaken = false;
    }
}

bool RowMatcher::IsIgnored(const WordPattern& typed, const Slot& slot) const {
    return slot.role >= kFirstAncestor && typed.Letters() == 1 &&
           m_table.levels[slot.role - kFirstAncestor + 1].ignoresLetters;
}

void RowMatcher::Judge(int valueSum) {
    Usage usage{};
    for (std::size_t word = 0; word < m_query.words.size(); ++word)
        ++usage[m_slots[m_slotOfWord[word]].role];
    if (!HasRequiredNames(usage))
        return;

    Fit fit{.valueSum = valueSum,
            .letters = m_query.letters,
            .isCutShort = m_query.words.back().IsBeginningOf(m_slots[m_slotOfWord[m_query.words.size() - 1]].word),
            .isDisordered = IsDisordered(),
            .beginsRubric = m_beginsRubric,
            .isOutsideDefaultRow = m_isOutsideDefaultRow};
    PlaceStopWords(usage, fit);
    if ((m_query.onlyWholeNames && fit.leftOverWords != 0) || fit.isOtherPlace)
        return;
    const SearchHit hit{ScoreOf(fit, m_query.isUnfinished), &m_table.At(0), 0, m_names[kMain].alias};
    if (!m_best || Preference(hit) < Preference(*m_best))
        m_best = hit;
}

bool RowMatcher::HasRequiredNames(const Usage& usage) const {
    if (usage[kMain] == 0 || (m_table.written.numberOf && (m_names[kMain].alias == 0 || !IsCalledByName())))
        return false;
    for (int role = kFirstAncestor; role < kRoleCount; ++role)
        if (usage[role] != 0 && !HasTypedName(static_cast<Role>(role)))
            return false;
    return true;
}

/// "Садовая 3" says nothing of a village with the name "Совхоз № 3".
bool RowMatcher::HasTypedName(Role role) const {
    for (std::size_t word = 0; word < m_query.words.size(); ++word)
        if (m_slots[m_slotOfWord[word]].role == role && !m_query.words[word].IsNumber())
            return true;
    return false;
}

bool RowMatcher::IsCalledByName() const {
    for (std::size_t word = 0; word < m_query.words.size(); ++word)
        if (m_slots[m_slotOfWord[word]].role == kMain && m_query.words[word].IsNameLike())
            return true;
    return false;
}

/// The names may come in any order, but the words of each must be typed together and as it has them.
bool RowMatcher::IsDisordered() const {
    std::array<bool, kRoleCount> isLeftBehind{};
    for (std::size_t word = 1; word < m_query.words.size(); ++word) {
        const int previous = m_slotOfWord[word - 1];
        const int current = m_slotOfWord[word];
        const bool isSameName = m_slots[previous].role == m_slots[current].role;
        if (isSameName ? current < previous : isLeftBehind[m_slots[current].role])
            return true;
        isLeftBehind[m_slots[previous].role] = !isSameName;
    }
    return false;
}

void RowMatcher::PlaceStopWords(Usage& usage, Fit& fit) {
    std::array<int, kMaxStopWords> taken;
    std::size_t takenCount = 0;
    std::size_t wordsBefore = 0;
    int slot = kNoSlot;
    for (const StopWordPattern& stopWord : m_query.stopWords) {
        if (std::exchange(wordsBefore, stopWord.wordsBefore) != stopWord.wordsBefore)
            slot = m_slotOfWord[wordsBefore - 1];
        slot = FindSlot(stopWord, slot, usage);
        if (slot == kNoSlot) {
            stopWord.AddTo(fit, m_table.IsMeantBy(stopWord.place) ? kWholeWordValue : 0);
            continue;
        }
        stopWord.AddTo(fit, m_slots[slot].Worth(kWholeWordValue));
        m_slots[slot].isTaken = true;
        ++usage[m_slots[slot].role];
        taken[takenCount++] = slot;
    }
    fit.isOtherPlace = IsOtherNeighbourhood();
    CountLeftOver(usage, fit);
    fit.isInside = IsInside();
    fit.isDisordered |= fit.isInside;
    while (takenCount != 0)
        m_slots[taken[--takenCount]].isTaken = false;
}

/// "8 микрорайон" is no улица 8 Марта, and no "8а микрорайон".
bool RowMatcher::IsOtherNeighbourhood() const {
    constexpr std::u16string_view kType = u"микрорайон";
    if (std::ranges::count(m_query.stopWords, kType, &StopWordPattern::place) == 0 ||
        std::ranges::none_of(m_query.words, &WordPattern::IsNumber) || IsCalledByName())
        return false;
    int words = 0;
    bool isTyped = false, isType = false; // The word before.
    for (const Slot& slot : std::span(m_slots).first(m_names[kMain].words)) {
        const std::u16string_view word = m_table.unit->GetWords().TextOf(slot.word);
        if (isTyped && IsOrdinalEnding(word))
            continue;
        const bool wasTyped = std::exchange(isTyped, slot.isTaken);
        const bool wasType = std::exchange(isType, word == kType || word.starts_with(u"мкр"));
        if ((wasTyped && isType) || (wasType && isTyped))
            return false;
        ++words;
    }
    return words > 1 || m_table.At(0).GetKey() != kNeighbourhoods;
}

int RowMatcher::FindSlot(const StopWordPattern& stopWord, int previous, const Usage& usage) const {
    const int next = previous != kNoSlot && m_slots[previous].role == kMain ? previous + 1 : 0;
    if (next < m_names[kMain].words && !m_slots[next].isTaken && stopWord.nextInName.Contains(m_slots[next].word))
        return next;
    if (const int behind = NextSlot(previous);
        behind != kNoSlot && stopWord.nextAnywhere.Contains(m_slots[behind].word))
        return behind;
    for (int index = 0; index < m_slotCount; ++index) {
        const Slot& slot = m_slots[index];
        if (!slot.isTaken && usage[slot.role] != 0 && stopWord.MatchesAnywhere(slot.word))
            return index;
    }
    return kNoSlot;
}

/// The free word behind that one in the same name.
int RowMatcher::NextSlot(int slot) const {
    const int next = slot + 1;
    const bool isThere = slot != kNoSlot && next < m_slotCount && m_slots[next].role == m_slots[slot].role;
    return isThere && !m_slots[next].isTaken ? next : kNoSlot;
}

void RowMatcher::CountLeftOver(const Usage& usage, Fit& fit) const {
    for (int role = kMain; role < kRoleCount; ++role) {
        if (usage[role] == 0)
            continue;
        (role < kFirstAncestor ? fit.leftOverWords : fit.leftOverInAncestors) += m_names[role].words - usage[role];
        fit.isByAlias |= m_names[role].alias != 0;
    }
    const std::vector<Dictionary::WordRange>& types = m_table.placeWords;
    bool leavesType = false;
    for (const Slot& slot : std::span(m_slots).first(m_slotCount)) {
        if (slot.isTaken || usage[slot.role] == 0)
            continue;
        if (slot.isOfHonour) {
            --fit.leftOverWords;
            fit.isOfOtherType = true;
            continue;
        }
        const auto type =
            std::ranges::find_if(types, [&](Dictionary::WordRange range) { return range.Contains(slot.word); });
        leavesType |= type != types.end() && slot.role == kMain;
        fit.isOfOtherType |= type != types.end() && type != types.begin();
        fit.isByway |= type != types.end() && types.end() - type <= std::ptrdiff_t{kByways};
    }
    // Who types "Горная" means "Горная улица" as well as the station "Горная".
    if (m_listsThings)
        fit.leftOverWords = 0;
    else if (fit.leftOverWords != 0 && leavesType)
        --fit.leftOverWords;
}

bool RowMatcher::IsFree(const Slot& slot, std::span<const Dictionary::WordRange> words) {
    return !slot.isTaken &&
           std::ranges::any_of(words, [&](Dictionary::WordRange range) { return range.Contains(slot.word); });
}

bool RowMatcher::IsInside() const {
    if (m_slots[m_slotOfWord[0]].role != kMain || m_listsThings)
        return false;
    int last = 0;
    for (std::size_t word = 0; word < m_query.words.size(); ++word) {
        const int slot = m_slotOfWord[word];
        if (m_slots[slot].role == kMain && slot < std::exchange(last, slot))
            return true;
    }
    return std::any_of(m_slots.begin(), m_slots.begin() + last, [&](const Slot& slot) {
        return !slot.isTaken && !slot.isOfHonour && !IsFree(slot, m_table.placeWords);
    });
}

} // namespace UniSearch::Structural::Impl
