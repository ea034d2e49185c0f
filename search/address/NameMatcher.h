#pragma once

#include "search/address/AddressWords.h"
#include "search/address/WordForms.h"

#include <optional>
#include <span>
#include <vector>

namespace UniSearch::Address {

/// A typed word, with all that its text alone tells.
struct SoughtWord {
    StemmedWord Stemmed() const { return {text, stemLength}; }
    bool IsNumber() const { return Dictionary::IsNumber(text); }
    bool IsLetter() const { return text.size() == 1 && !IsNumber(); }
    bool MayNameTown() const { return text.size() > 1 && !IsNumber() && ordinal.empty() && !isStreetType; }

    Word text;
    Word ordinal; ///< "2" for "вторая"; empty for other words.
    std::size_t stemLength = 0;
    bool isUnfinished = false;
    bool isOrdinal = false; ///< Typed as "2-я".
    bool isOfNumber = false;
    bool isStreetType = false;
    bool isDeclined = false; ///< A preposition stands before it.
};
using SoughtWords = std::span<const SoughtWord>;

struct NameWord : StemmedWord {
    enum Kind {
        Proper, ///< Also the "набережная" of "Набережная улица".
        Type,
        Silent ///< The "я" of "2-я", the "бывшая" of a former name.
    };

    Kind kind = Proper;
};
using Name = std::vector<NameWord>;

/// The name of a street.
Name MakeName(std::span<const StemmedWord> words);

/// Whether each of the town's words is typed, in whatever order.
bool IsTypedInFull(const Name& town, SoughtWords typed);

/// What the words beside a street's name may be.
class Surroundings {
public:
    /// The names of towns that the text may mean by them.
    explicit Surroundings(std::vector<const Name*> towns) : m_towns(std::move(towns)) {}

    bool IsInTown(const SoughtWord& word) const;
    /// What the word loses there; none if it has no meaning.
    std::optional<int> CostOf(SoughtWords words, std::size_t index) const;

private:
    std::vector<const Name*> m_towns;
};

struct NameFit {
    int cost = 0;
    int inexactness = 0;       ///< Decides between names that cost the same.
    bool isDisordered = false; ///< "улица Садовая" for "Садовая улица".
    std::size_t lastPlace = 0; ///< In the name, of the last typed word there.
    bool isByInitial = false;
    bool isCutShort = false;    ///< No word of the name is typed in full.
    bool isOfOtherType = false; ///< Untyped, that would be an улица.
};

/// Finds the cheapest way to give each typed word a word of a street's name or another meaning.
class NameMatcher {
public:
    NameMatcher(SoughtWords typed, const Name& name, const Surroundings& surroundings);

    /// None if a typed word has no meaning, or if the house has the number that the name lacks: "8 марта" is no house.
    std::optional<NameFit> Match(std::u16string_view houseNumber);

private:
    void PlaceFrom(std::size_t index, const NameFit& fit);
    void PlaceInName(std::size_t index, const NameFit& fit);
    std::optional<int> CostBesideName(std::size_t index) const;
    void Judge(NameFit fit);
    /// Numbers and initials don't tell a name that has other words.
    bool TellsName(const NameWord& word) const;

    const SoughtWords m_typed;
    const Name& m_name;
    const Surroundings& m_surroundings;
    const bool m_hasType;
    const bool m_isOfNumbers; ///< "улица 1905"
    std::u16string_view m_houseNumber;
    std::vector<Likeness> m_taken; ///< For each word of the name.
    int m_triesLeft = 0;
    std::optional<NameFit> m_best;
};

} // namespace UniSearch::Address
