#include "platform/html/style/Shorthands.h"

#include "platform/html/style/Properties.h"
#include "platform/html/tree/Ascii.h"

#include <span>

namespace Platform::Html {
namespace {

/// A shorthand with one to four values, which go round the box.
struct RoundShorthand {
    std::string_view name;
    std::string_view prefix;
    std::string_view suffix;
    std::span<const std::string_view> places = kSideNames;
};

constexpr RoundShorthand kRoundShorthands[] = {
    {"margin", "margin-", ""},
    {"padding", "padding-", ""},
    {"border-width", "border-", "-width"},
    {"border-style", "border-", "-style"},
    {"border-color", "border-", "-color"},
    {"border-radius", "border-", "-radius", kCornerNames},
};

NamedValues ExpandRound(const RoundShorthand& shorthand, std::string_view value) {
    const auto words = WordsOf(value);
    NamedValues properties;
    for (int side = 0; side < kSideCount && !words.empty() && words.size() <= kSideCount; ++side) {
        properties.emplace_back(std::string(shorthand.prefix).append(shorthand.places[side]).append(shorthand.suffix),
                                words[IndexForSide(side, words.size())]);
    }
    return properties;
}

NamedValues Inherited(NamedValues properties) {
    for (auto& property : properties)
        property.second = "inherit";
    return properties;
}

/// Gives each word to the first of the properties that understands it. They come with their initial values.
NamedValues SortWords(NamedValues properties, std::string_view value) {
    if (value == "inherit")
        return Inherited(std::move(properties));
    std::vector<bool> isGiven(properties.size());
    for (const std::string_view word : WordsOf(value)) {
        const auto taker =
            std::ranges::find_if(properties, [&](const auto& property) { return IsUnderstood(property.first, word); });
        if (taker == properties.end())
            return {};
        const std::size_t index = taker - properties.begin();
        taker->second = (isGiven[index] ? taker->second + " " : "").append(word);
        isGiven[index] = true;
    }
    return properties;
}

NamedValues ExpandBorder(std::span<const std::string_view> sides, std::string_view value) {
    NamedValues properties;
    for (const std::string_view side : sides) {
        const std::string name = "border-" + std::string(side);
        const NamedValues own = SortWords(
            {{name + "-width", "medium"}, {name + "-style", "none"}, {name + "-color", "currentcolor"}}, value);
        properties.insert(properties.end(), own.begin(), own.end());
    }
    return properties;
}

/// "[italic] [bold] size[/line-height] families"
NamedValues ExpandFont(std::string_view value) {
    NamedValues properties{{"font-style", "normal"},
                           {"font-weight", "normal"},
                           {"line-height", "normal"},
                           {"font-size", ""},
                           {"font-family", ""}};
    if (value == "inherit")
        return Inherited(std::move(properties));
    while (!value.empty()) {
        std::string_view word = Take(value, value.find(' '));
        Take(value, 1);
        const bool isWeight = ParseNumber(word) ? word.ends_with("00") : IsUnderstood("font-weight", word);
        if (IsOneOf(word, {"italic", "oblique"})) {
            SetValue(properties, "font-style", word);
        } else if (isWeight) {
            SetValue(properties, "font-weight", word);
        } else {
            SetValue(properties, "font-size", Take(word, word.find('/')));
            SetValue(properties, "line-height", Skip(word, '/') ? word : "normal");
            SetValue(properties, "font-family", value.empty() ? "inherit" : value);
            break;
        }
    }
    return properties;
}

} // namespace

NamedValues ExpandShorthand(const std::string& name, const std::string& value) {
    if (const auto* round = std::ranges::find(kRoundShorthands, name, &RoundShorthand::name);
        round != std::end(kRoundShorthands))
        return ExpandRound(*round, value);
    for (const std::string_view& side : kSideNames) {
        if (name.starts_with("border-") && name.substr(name.find('-') + 1) == side)
            return ExpandBorder({&side, 1}, value);
    }
    if (name == "border")
        return ExpandBorder(kSideNames, value);
    if (name == "font")
        return ExpandFont(value);
    if (name == "overflow")
        return {{"overflow-x", value}, {"overflow-y", value}};
    if (name == "list-style")
        return SortWords({{"list-style-type", "disc"}, {"list-style-position", "outside"}}, value);
    if (name == "background") {
        return SortWords({{"background-image", "none"},
                          {"background-repeat", "repeat"},
                          {"background-position", "0 0"},
                          {"background-color", "transparent"}},
                         value);
    }
    return {{name == "overflow-wrap" ? "word-wrap" : name, value}};
}

} // namespace Platform::Html
