#include "platform/html/style/Selector.h"

#include "platform/html/HtmlElement.h"
#include "platform/html/style/Syntax.h"
#include "platform/html/tree/Ascii.h"

#include <charconv>
#include <limits>

namespace Platform::Html {
namespace {

constexpr std::size_t kLongestSelector = 2048;
constexpr int kTagWeight = 1;
constexpr int kClassWeight = 1 << 10;
constexpr int kIdWeight = 1 << 20;

bool HasWord(std::string_view words, std::string_view word) {
    for (std::size_t at = words.find(word); at != words.npos; at = words.find(word, at + 1)) {
        const std::size_t end = at + word.size();
        if ((at == 0 || IsBlank(words[at - 1])) && (end == words.size() || IsBlank(words[end])))
            return true;
    }
    return false;
}

std::uint64_t TraitBit(std::string_view name) {
    return std::uint64_t{1} << std::hash<std::string_view>()(name) % std::numeric_limits<std::uint64_t>::digits;
}

std::string_view TakeUpTo(std::string_view& rest, std::string_view closer) {
    const std::string_view inside = Take(rest, FindAtTopLevel(rest, closer));
    Take(rest, 1);
    return Trim(inside);
}

} // namespace

std::optional<Selector> Selector::Parse(std::string_view text) {
    if (text.size() > kLongestSelector)
        return std::nullopt;
    Selector selector;
    std::string_view rest = Trim(text);
    char combinator = ' ';
    while (selector.ParseCompound(rest, combinator)) {
        if (rest.empty())
            return selector;
        TakeWhile(rest, IsBlank);
        combinator = Skip(rest, '>') ? '>' : Skip(rest, '+') ? '+' : ' ';
        TakeWhile(rest, IsBlank);
    }
    return std::nullopt;
}

bool Selector::ParseCompound(std::string_view& rest, char combinator) {
    const std::size_t length = rest.size();
    m_followsOthers = m_dynamic;
    Compound compound{combinator, Skip(rest, '*') ? "" : ToLower(TakeWhile(rest, IsNameCharacter))};
    m_specificity += compound.tag.empty() ? 0 : kTagWeight;
    m_neededTraits = compound.tag.empty() ? 0 : TraitBit(compound.tag);
    while (!rest.empty() && !IsBlank(rest[0]) && rest[0] != '>' && rest[0] != '+') {
        m_specificity += rest[0] == '#' ? kIdWeight : kClassWeight;
        auto condition = ParseCondition(rest);
        if (!condition)
            return false;
        m_dynamic |= condition->test == Test::State;
        if (condition->test == Test::HasWord && condition->attribute == "class")
            m_neededTraits |= TraitBit(condition->value);
        compound.conditions.push_back(std::move(*condition));
    }
    m_compounds.push_back(std::move(compound));
    return rest.size() < length;
}

std::optional<Selector::Condition> Selector::ParseCondition(std::string_view& rest) {
    const char mark = Take(rest, 1)[0];
    if (mark == '[')
        return ParseAttribute(TakeUpTo(rest, "]"));
    if (mark == ':')
        return ParsePseudoClass(rest);
    const std::string name(TakeWhile(rest, IsNameCharacter));
    if (name.empty() || (mark != '#' && mark != '.'))
        return std::nullopt;
    return mark == '#' ? Condition{Test::Equals, "id", name} : Condition{Test::HasWord, "class", name};
}

std::optional<Selector::Condition> Selector::ParseAttribute(std::string_view text) {
    constexpr std::pair<std::string_view, Test> kOperators[] = {{"=", Test::Equals},
                                                                {"~=", Test::HasWord},
                                                                {"*=", Test::Contains},
                                                                {"^=", Test::StartsWith},
                                                                {"$=", Test::EndsWith}};
    const std::string name = ToLower(TakeWhile(text, IsNameCharacter));
    text = Trim(text);
    if (text.empty())
        return Condition{Test::Has, name};
    for (const auto& [sign, test] : kOperators) {
        if (text.starts_with(sign))
            return Condition{test, name, std::string(Unquote(text.substr(sign.size())))};
    }
    return std::nullopt;
}

std::optional<Selector::Condition> Selector::ParsePseudoClass(std::string_view& rest) {
    static const std::pair<std::string_view, Condition> kKnown[] = {
        {"hover", {.test = Test::State, .number = kHtmlStateHover}},
        {"active", {.test = Test::State, .number = kHtmlStateActive}},
        {"focus", {.test = Test::State, .number = kHtmlStateFocus}},
        {"link", {Test::Has, "href"}},
        {"checked", {Test::Has, "checked"}},
        {"disabled", {Test::Has, "disabled"}},
        {"root", {Test::Root}},
        {"last-child", {Test::Last}},
        {"first-child", {.test = Test::Ordinal, .number = 1}},
        {"nth-child odd", {.test = Test::Parity, .number = 1}},
        {"nth-child even", {.test = Test::Parity, .number = 0}},
    };
    const std::string name = ToLower(TakeWhile(rest, IsNameCharacter));
    const std::string argument = Skip(rest, '(') ? ToLower(TakeUpTo(rest, ")")) : "";
    for (const auto& [known, condition] : kKnown) {
        if (known == (argument.empty() ? name : name + " " + argument))
            return condition;
    }
    Condition nth{Test::Ordinal};
    const char* const end = argument.data() + argument.size();
    const bool isNumber = std::from_chars(argument.data(), end, nth.number).ptr == end;
    return name == "nth-child" && isNumber ? std::optional(nth) : std::nullopt;
}

bool Selector::Holds(const Condition& condition, const Node& element, std::size_t& effort) {
    switch (condition.test) {
    case Test::State: return element.State() & condition.number;
    case Test::Root: return !element.Parent();
    case Test::Last: return !element.SiblingElement(1);
    case Test::Ordinal: return element.Ordinal() == condition.number;
    case Test::Parity: return element.Ordinal() % 2 == condition.number;
    default: return AttributeHolds(condition, element.Attribute(condition.attribute), effort);
    }
}

bool Selector::AttributeHolds(const Condition& condition, const std::string* value, std::size_t& effort) {
    constexpr std::size_t kLettersInTest = 1024; // of the one text times those of the other
    if (!value)
        return false;
    effort += value->size() * condition.value.size() / kLettersInTest;
    switch (condition.test) {
    case Test::Equals: return (condition.attribute == "type" ? ToLower(*value) : *value) == condition.value;
    case Test::HasWord: return HasWord(*value, condition.value);
    case Test::Contains: return value->find(condition.value) != std::string::npos;
    case Test::StartsWith: return value->starts_with(condition.value);
    case Test::EndsWith: return value->ends_with(condition.value);
    default: return true;
    }
}

std::uint64_t Selector::TraitsOf(const Node& element) {
    std::uint64_t traits = TraitBit(element.Tag());
    const std::string* classes = element.Attribute("class");
    for (std::string_view rest = classes ? *classes : std::string_view(); !rest.empty(); Take(rest, 1))
        traits |= TraitBit(TakeWhile(rest, std::not_fn(IsBlank)));
    return traits;
}

bool Selector::Matches(const Node& element) const {
    std::size_t effort = 0;
    return Matches(element, effort);
}

bool Selector::Matches(const Node& element, std::size_t& effort) const {
    return MatchUpTo(m_compounds.size() - 1, element, effort) == Match::Yes;
}

Selector::Match Selector::MatchUpTo(std::size_t index, const Node& element, std::size_t& effort) const {
    const Compound& compound = m_compounds[index];
    effort += 1 + compound.conditions.size();
    if (!compound.tag.empty() && compound.tag != element.Tag())
        return Match::NotHere;
    for (const Condition& condition : compound.conditions) {
        if (!Holds(condition, element, effort))
            return Match::NotHere;
    }
    if (index == 0)
        return Match::Yes;
    if (compound.combinator == '+') {
        const Node* previous = element.SiblingElement(-1);
        return previous ? MatchUpTo(index - 1, *previous, effort) : Match::NotHere;
    }
    for (const Node* ancestor = element.Parent(); ancestor; ancestor = ancestor->Parent()) {
        const Match match = MatchUpTo(index - 1, *ancestor, effort);
        if (match != Match::NotHere || compound.combinator == '>')
            return match;
    }
    return Match::Nowhere;
}

std::vector<Selector> ParseSelectors(std::string_view text) {
    std::vector<Selector> selectors;
    for (const std::string_view part : SplitAtTopLevel(text, ",")) {
        if (auto selector = Selector::Parse(part))
            selectors.push_back(std::move(*selector));
    }
    return selectors;
}

} // namespace Platform::Html
