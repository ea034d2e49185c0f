#pragma once

#include <algorithm>
#include <initializer_list>
#include <string>
#include <string_view>

// The syntax of HTML and CSS is all ASCII; other bytes pass through these unchanged.
namespace Platform::Html {

constexpr std::string_view kBlanks = " \t\r\n\f";

constexpr bool IsBlank(char c) {
    return c == ' ' || c == '\t' || c == '\r' || c == '\n' || c == '\f';
}

constexpr bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

constexpr char ToLower(char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c;
}

constexpr bool IsLetter(char c) {
    return ToLower(c) >= 'a' && ToLower(c) <= 'z';
}

constexpr bool IsNameCharacter(char c) {
    return IsLetter(c) || IsDigit(c) || c == '-' || c == '_' || static_cast<unsigned char>(c) >= 0x80;
}

inline std::string ToLower(std::string_view text) {
    std::string lower(text);
    for (char& c : lower)
        c = ToLower(c);
    return lower;
}

constexpr std::string_view Trim(std::string_view text, std::string_view unwanted = kBlanks) {
    const std::size_t first = text.find_first_not_of(unwanted);
    return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(unwanted) - first + 1);
}

constexpr std::string_view Unquote(std::string_view text) {
    return Trim(Trim(text), "'\"");
}

inline bool IsOneOf(std::string_view text, std::initializer_list<std::string_view> choices) {
    return std::ranges::find(choices, text) != choices.end();
}

/// Removes up to `count` characters from the front of `rest` and returns them.
constexpr std::string_view Take(std::string_view& rest, std::size_t count) {
    const std::string_view taken = rest.substr(0, count);
    rest.remove_prefix(taken.size());
    return taken;
}

template <class Predicate>
constexpr std::string_view TakeWhile(std::string_view& rest, Predicate wanted) {
    return Take(rest, std::ranges::find_if_not(rest, wanted) - rest.begin());
}

/// Removes the character if `rest` starts with it.
constexpr bool Skip(std::string_view& rest, char c) {
    return rest.starts_with(c) && !Take(rest, 1).empty();
}

} // namespace Platform::Html
