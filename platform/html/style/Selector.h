#pragma once

#include "platform/html/tree/Node.h"

#include <optional>

namespace Platform::Html {

/// One CSS selector: tags, ids, classes, attributes, the combinators " ", ">" and "+", and the pseudo-classes hover,
/// active, focus, link, checked, disabled, root, first-child, last-child and nth-child (odd, even or a number).
class Selector {
public:
    /// Nothing for a text that is malformed or asks for anything else.
    static std::optional<Selector> Parse(std::string_view text);

    bool Matches(const Node& element) const;

    /// Adds the number of tests that it took to `effort`. A search in a long attribute counts as many.
    bool Matches(const Node& element, std::size_t& effort) const;

    /// A quick first test: false when an element with that TraitsOf cannot match.
    bool MayMatch(std::uint64_t traits) const { return (m_neededTraits & ~traits) == 0; }

    /// A bit for the element's tag and for each of its classes.
    static std::uint64_t TraitsOf(const Node& element);

    int Specificity() const { return m_specificity; }

    /// Whether the mouse can change what it matches.
    bool IsDynamic() const { return m_dynamic; }

    /// Whether that takes the mouse on another element than the matching one.
    bool FollowsOthers() const { return m_followsOthers; }

private:
    enum class Test { Has, Equals, HasWord, Contains, StartsWith, EndsWith, State, Root, Last, Ordinal, Parity };

    struct Condition {
        Test test;
        std::string attribute;
        std::string value;
        int number = 0;
    };

    struct Compound {
        char combinator; ///< What joins it to the one before.
        std::string tag;
        std::vector<Condition> conditions;
    };

    /// `Nowhere` ends the search among ancestors, which would otherwise take exponential time.
    enum class Match { Yes, NotHere, Nowhere };

    bool ParseCompound(std::string_view& rest, char combinator);
    static std::optional<Condition> ParseCondition(std::string_view& rest);
    static std::optional<Condition> ParseAttribute(std::string_view text);
    static std::optional<Condition> ParsePseudoClass(std::string_view& rest);
    static bool Holds(const Condition& condition, const Node& element, std::size_t& effort);
    static bool AttributeHolds(const Condition& condition, const std::string* value, std::size_t& effort);
    Match MatchUpTo(std::size_t index, const Node& element, std::size_t& effort) const;

    std::vector<Compound> m_compounds;
    std::uint64_t m_neededTraits = 0;
    int m_specificity = 0;
    bool m_dynamic = false;
    bool m_followsOthers = false;
};

/// The sound selectors of a list with commas.
std::vector<Selector> ParseSelectors(std::string_view text);

} // namespace Platform::Html
