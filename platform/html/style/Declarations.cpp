#include "platform/html/style/Declarations.h"

#include "platform/html/style/Properties.h"
#include "platform/html/style/Shorthands.h"
#include "platform/html/style/Syntax.h"
#include "platform/html/tree/Ascii.h"

#include <charconv>
#include <cmath>
#include <optional>

namespace Platform::Html {
namespace {

constexpr std::size_t kLongestValue = 2048;
constexpr double kLargestLength = 30000;
constexpr double kLargestPercentage = 1000;
constexpr double kLargestEm = 100;

constexpr std::pair<std::string_view, double> kPxInUnit[] = {{"px", 1},         {"pt", 96.0 / 72}, {"pc", 16},
                                                             {"mm", 96 / 25.4}, {"cm", 96 / 2.54}, {"in", 96}};

/// Independent of the locale.
std::string Decimal(double number, double bound) {
    constexpr int kPlaces = 3;
    char text[32];
    const double bounded = std::clamp(number, -bound, bound);
    const char* end = std::to_chars(text, std::end(text), bounded, std::chars_format::fixed, kPlaces).ptr;
    std::string_view decimal(text, end - text);
    decimal = decimal.substr(0, decimal.find_last_not_of('0') + 1);
    return std::string(decimal.substr(0, decimal.find_last_not_of('.') + 1));
}

std::optional<std::string> NormalNumber(std::string_view token) {
    Skip(token, '+');
    double number = 0;
    const auto [end, error] =
        std::from_chars(token.data(), token.data() + token.size(), number, std::chars_format::fixed);
    if (error != std::errc() || !std::isfinite(number))
        return std::nullopt;
    const std::string_view unit = token.substr(end - token.data());
    if (unit.empty())
        return Decimal(number, kLargestLength);
    if (unit == "%" || unit == "%%")
        return Decimal(number, kLargestPercentage).append(unit);
    if (unit == "em" || unit == "ex")
        return Decimal(unit == "em" ? number : number / 2, kLargestEm) + "em";
    for (const auto& [name, px] : kPxInUnit) {
        if (unit == name)
            return Decimal(number * px, kLargestLength) + "px";
    }
    return std::nullopt;
}

bool StartsLikeNumber(std::string_view token) {
    const std::size_t digit = token.find_first_not_of("+-.");
    return digit != token.npos && IsDigit(token[digit]);
}

std::optional<std::string> NormalToken(std::string_view written) {
    std::string token = ToLower(Unquote(written));
    if (token.starts_with("url(")) {
        const std::string_view url = UrlOf(written);
        return url.empty() ? "none" : "url(" + std::string(url) + ")";
    }
    if (token.find('(') != token.npos) {
        std::erase_if(token, IsBlank);
        return token.starts_with("rgb") && token.ends_with(')') ? std::optional(token) : std::nullopt;
    }
    if (!StartsLikeNumber(token))
        return token.empty() || token.find_first_of("/\"'") != token.npos ? std::nullopt : std::optional(token);

    // "12px/1.5" in the font shorthand.
    const std::size_t slash = token.find('/');
    const auto first = NormalNumber(std::string_view(token).substr(0, slash));
    if (!first || slash == token.npos)
        return first;
    const auto second = NormalNumber(std::string_view(token).substr(slash + 1));
    return second ? std::optional(*first + "/" + *second) : std::nullopt;
}

std::optional<std::string> NormalValue(std::string_view name, std::string_view written) {
    if (name == "font-family" || name == "behavior")
        return std::string(written);
    std::string value;
    std::string unquoted(written);
    if (name == "font")
        std::erase_if(unquoted, [](char c) { return c == '"' || c == '\''; });
    for (const std::string_view part : SplitAtTopLevel(unquoted, kBlanks)) {
        const auto token = NormalToken(part);
        if (!token || (name != "font" && !token->starts_with("url(") && token->find('/') != token->npos))
            return std::nullopt;
        value.append(value.empty() ? "" : " ").append(*token);
    }
    return value;
}

/// Adds all of what the declaration stands for, or nothing.
bool Add(std::vector<Declaration>& declarations, const std::string& name, std::string_view written, bool important) {
    const auto value = written.size() <= kLongestValue ? NormalValue(name, written) : std::nullopt;
    if (!value)
        return false;
    if (name == "visibility" && value == "collapse")
        return Add(declarations, "display", "none", true);

    const NamedValues properties = ExpandShorthand(name, *value);
    if (!std::ranges::all_of(properties, [](const auto& each) { return IsUnderstood(each.first, each.second); }))
        return false;
    for (const auto& [property, itsValue] : properties)
        declarations.push_back({property, itsValue, important});
    return !properties.empty();
}

} // namespace

std::vector<Declaration> ParseDeclarations(std::string_view block, const DropHandler& onDrop) {
    std::vector<Declaration> declarations;
    const std::string text = WithoutComments(block);
    for (const std::string_view whole : SplitAtTopLevel(text, ";")) {
        std::string_view rest = whole;
        const std::string name = ToLower(Trim(Take(rest, rest.find(':'))));
        Take(rest, 1);
        const std::string_view written = Trim(Take(rest, FindAtTopLevel(rest, "!")));
        if (written.empty() || !Add(declarations, name, written, ToLower(rest).ends_with("important")))
            onDrop(whole);
    }
    return declarations;
}

} // namespace Platform::Html
