#include "search/address/NameMatcher.h"

#include "search/address/Costs.h"

#include <algorithm>

namespace UniSearch::Address {
namespace {

using Dictionary::IsNumber;

constexpr int kMostTries = 1000;

/// "ново" is no Новая Берёзовка.
bool IsTownWord(const SoughtWord& word, const NameWord& inName) {
    const Likeness likeness = LikenessOf(word.Stemmed(), inName);
    if (likeness == Likeness::OtherForm)
        return !IsAdjective(inName.text);
    return likeness > Likeness::Beginning || (likeness == Likeness::Beginning && word.isUnfinished);
}

int CostOf(Likeness likeness) {
    return likeness <= Likeness::Beginning ? Cost::kBeginning : likeness == Likeness::OtherForm ? Cost::kOtherForm : 0;
}

/// "по Трудовой" means the улица, "Трудовой" the переулок.
int InexactnessOf(const SoughtWord& typed, Likeness likeness) {
    return typed.isDeclined ? likeness == Likeness::Same && IsAdjective(typed.text) : likeness == Likeness::Declined;
}

Likeness LikenessInName(const SoughtWord& typed, const NameWord& word) {
    if (word.kind == NameWord::Silent)
        return Likeness::None;
    if (word.kind == NameWord::Type) {
        const bool isMeant =
            IsStreetType(typed.text, word.text) || (typed.isUnfinished && word.text.starts_with(typed.text));
        return isMeant ? Likeness::Same : Likeness::None;
    }
    if (typed.ordinal == word.text)
        return Likeness::Same;
    // "ул." is no beginning of Ульянова.
    if (IsCommonStreetType(typed.text) && typed.text != word.text)
        return Likeness::None;
    const Likeness likeness = LikenessOf(typed.Stemmed(), word);
    // "красна" is Красная rather than Красноармейская.
    const bool lacksLetter = likeness == Likeness::Beginning && typed.text.size() + 1 == word.text.size();
    return lacksLetter && IsAdjective(word.text) ? Likeness::OtherForm : likeness;
}

bool IsProperWord(const NameWord& word) {
    return word.kind == NameWord::Proper && word.text.size() > 1 && !IsNumber(word.text);
}

/// Also "Осипова И.", but not "М. Литейная", which is no Литейная.
bool IsInitialOfPerson(SoughtWords words, std::size_t index) {
    const auto isSurname = [](const SoughtWord& word) {
        return !word.IsLetter() && !word.IsNumber() && !word.isStreetType && !IsAdjective(word.text);
    };
    const auto behind = std::ranges::find_if_not(words.subspan(index), &SoughtWord::IsLetter);
    return words[index].IsLetter() && ((behind != words.end() && isSurname(*behind)) ||
                                       (behind == words.end() && index > 0 && isSurname(words[index - 1])));
}

} // namespace

bool IsTypedInFull(const Name& town, SoughtWords typed) {
    const auto isTyped = [&](const NameWord& inName) {
        return std::ranges::any_of(
            typed, [&](const SoughtWord& word) { return LikenessOf(word.Stemmed(), inName) >= Likeness::Declined; });
    };
    return !town.empty() && std::ranges::all_of(town, isTyped);
}

bool Surroundings::IsInTown(const SoughtWord& word) const {
    return std::ranges::any_of(m_towns, [&](const Name* town) {
        return std::ranges::any_of(*town, [&](const NameWord& inName) { return IsTownWord(word, inName); });
    });
}

std::optional<int> Surroundings::CostOf(SoughtWords words, std::size_t index) const {
    const SoughtWord& word = words[index];
    const SoughtWord* next = index + 1 < words.size() ? &words[index + 1] : nullptr;
    // "Совхоз № 3, 3-й Газетный"
    const bool isBehindTown = index > 0 && !words[index - 1].IsNumber() && IsInTown(words[index - 1]);
    if (IsInTown(word) && (!word.IsNumber() || isBehindTown))
        return 0;
    // "ст. Еловая" is Старая Еловая unless there is a town of that name.
    const bool isBesideTown = (next && IsInTown(*next)) || (index > 0 && IsInTown(words[index - 1]));
    if (IsTownType(word.text) && isBesideTown)
        return 0;
    const bool isBeforeName = next && (next->IsNumber() || next->isStreetType || IsDeclinedAdjective(next->text));
    if (IsPreposition(word.text) && !word.isOfNumber && (!word.IsLetter() || isBeforeName))
        return 0;
    return IsInitialOfPerson(words, index) ? std::optional(Cost::kMissingInitial) : std::nullopt;
}

Name MakeName(std::span<const StemmedWord> words) {
    constexpr std::u16string_view kFormer[] = {u"бывшая", u"бывший", u"бывшее", u"бывш"};
    constexpr std::u16string_view kFeminineTypes[] = {u"улица", u"набережная", u"площадь", u"аллея"};
    const auto isIn = [](const auto& list, std::u16string_view word) {
        return std::ranges::find(list, word) != std::end(list);
    };
    const bool isFeminine =
        std::ranges::any_of(words, [&](const StemmedWord& word) { return isIn(kFeminineTypes, word.text); });
    Name name;
    for (const StemmedWord& word : words) {
        const bool isOrdinalSign = !name.empty() && IsNumber(name.back().text) && IsOrdinalSign(word.text);
        name.push_back({word});
        name.back().mayBeSurname = isFeminine;
        name.back().kind = isOrdinalSign || isIn(kFormer, word.text) ? NameWord::Silent
                           : IsStreetTypeInName(word.text)           ? NameWord::Type
                                                                     : NameWord::Proper;
    }
    // "Большая Набережная улица", "Тракт"
    const bool isNameless = std::ranges::count(name, NameWord::Proper, &NameWord::kind) == 0;
    const bool hasCommonType = std::ranges::any_of(words, IsCommonStreetType, &StemmedWord::text);
    for (NameWord& word : name)
        if (word.kind == NameWord::Type && !IsCommonStreetType(word.text) &&
            (isNameless || (hasCommonType && IsAdjective(word.text))))
            word.kind = NameWord::Proper;
    return name;
}

NameMatcher::NameMatcher(SoughtWords typed, const Name& name, const Surroundings& surroundings)
    : m_typed(typed), m_name(name), m_surroundings(surroundings),
      m_hasType(std::ranges::count(name, NameWord::Type, &NameWord::kind) != 0),
      m_isOfNumbers(std::ranges::none_of(name, IsProperWord)), m_taken(name.size()) {}

std::optional<NameFit> NameMatcher::Match(std::u16string_view houseNumber) {
    m_houseNumber = houseNumber;
    m_triesLeft = kMostTries;
    m_best.reset();
    PlaceFrom(0, {});
    return m_best;
}

void NameMatcher::PlaceFrom(std::size_t index, const NameFit& fit) {
    if (m_triesLeft-- <= 0 || (m_best && fit.cost > m_best->cost))
        return;
    if (index == m_typed.size())
        return Judge(fit);
    PlaceInName(index, fit);
    if (const std::optional<int> cost = CostBesideName(index)) {
        NameFit next = fit;
        next.cost += *cost;
        PlaceFrom(index + 1, next);
    }
}

void NameMatcher::PlaceInName(std::size_t index, const NameFit& fit) {
    const SoughtWord& word = m_typed[index];
    for (std::size_t place = 0; place < m_name.size(); ++place) {
        const Likeness likeness =
            m_taken[place] == Likeness::None ? LikenessInName(word, m_name[place]) : Likeness::None;
        if (likeness == Likeness::None)
            continue;
        const bool isProper = m_name[place].kind == NameWord::Proper;
        NameFit next = fit;
        next.cost += CostOf(likeness);
        next.inexactness += isProper ? InexactnessOf(word, likeness) : 0;
        // "Новая-1" is another street than "Новая 1-я".
        const bool isOrdinal = place + 1 < m_name.size() && m_name[place + 1].kind == NameWord::Silent;
        next.inexactness += word.IsNumber() && !word.isOrdinal && isOrdinal;
        next.cost += word.isOrdinal && !isOrdinal ? Cost::kOtherForm : 0;
        next.isByInitial |= likeness == Likeness::Initial;
        next.isDisordered |= place < fit.lastPlace;
        next.lastPlace = place;
        m_taken[place] = likeness;
        PlaceFrom(index + 1, next);
        m_taken[place] = Likeness::None;
    }
}

std::optional<int> NameMatcher::CostBesideName(std::size_t index) const {
    const SoughtWord& word = m_typed[index];
    if (word.isStreetType && (IsCommonStreetType(word.text) || !m_hasType))
        return m_hasType ? Cost::kOtherType : 0;
    return m_surroundings.CostOf(m_typed, index);
}

bool NameMatcher::TellsName(const NameWord& word) const {
    constexpr std::size_t kTellingDigits = 3; // "1905 г."
    return IsProperWord(word) ||
           (word.kind == NameWord::Proper && (m_isOfNumbers || word.text.size() >= kTellingDigits));
}

void NameMatcher::Judge(NameFit fit) {
    Likeness best = Likeness::None;
    for (std::size_t place = 0; place < m_name.size(); ++place) {
        const NameWord& word = m_name[place];
        if (TellsName(word))
            best = std::max(best, m_taken[place]);
        fit.isOfOtherType |=
            word.kind == NameWord::Type && m_taken[place] == Likeness::None && !IsCommonStreetType(word.text);
        if (word.kind != NameWord::Proper || m_taken[place] != Likeness::None)
            continue;
        // "6а" is another street than "6-й", but "Л. Яшина" is "Яшина" if there is no such.
        const bool isInitial =
            word.text.size() == 1 && !IsNumber(word.text) && (place == 0 || !IsNumber(m_name[place - 1].text));
        if (!isInitial && word.text == m_houseNumber)
            return;
        if (isInitial)
            ++fit.inexactness;
        else
            fit.cost += IsProperWord(word) && !IsAdjective(word.text) ? Cost::kLeftOutTitle : Cost::kLeftOver;
    }
    if (best <= Likeness::Initial)
        return;
    fit.isCutShort = best == Likeness::Beginning;
    fit.cost += fit.isCutShort ? Cost::kCutShort : 0;
    const auto key = [](const NameFit& each) { return std::tuple(each.cost, each.isDisordered, each.inexactness); };
    if (!m_best || key(fit) < key(*m_best))
        m_best = fit;
}

} // namespace UniSearch::Address
