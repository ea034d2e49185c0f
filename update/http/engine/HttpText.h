#pragma once

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <optional>
#include <string_view>

// The narrow texts of the protocol, in which only ASCII has a meaning.

namespace UpdATLEx {

constexpr std::string_view kLineEnd = "\r\n";
constexpr std::string_view kBlanks = " \t\r\n";

constexpr bool EqualAsciiNoCase(std::string_view a, std::string_view b) {
    constexpr auto lower = [](char letter) { return letter >= 'A' && letter <= 'Z' ? letter + ('a' - 'A') : letter; };
    return std::ranges::equal(a, b, {}, lower, lower);
}

constexpr std::string_view TrimBlanks(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
    return text.substr(0, text.find_last_not_of(kBlanks) + 1);
}

/// Nothing unless the whole text is digits of that base whose number fits.
inline std::optional<std::uint32_t> ParseNumber(std::string_view digits, int base = 10) {
    std::uint32_t number = 0;
    const char* end = digits.data() + digits.size();
    const auto [stop, error] = std::from_chars(digits.data(), end, number, base);
    return error == std::errc() && stop == end ? std::optional(number) : std::nullopt;
}

} // namespace UpdATLEx
