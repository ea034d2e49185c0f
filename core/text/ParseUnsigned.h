#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

/// Nothing unless the whole text is decimal digits whose number fits.
constexpr std::optional<std::uint32_t> ParseUnsigned(std::wstring_view digits) {
    if (digits.empty())
        return std::nullopt;

    std::uint64_t number = 0;
    for (const wchar_t digit : digits) {
        if (digit < L'0' || digit > L'9')
            return std::nullopt;
        number = number * 10 + (digit - L'0');
        if (number > UINT32_MAX)
            return std::nullopt;
    }
    return static_cast<std::uint32_t>(number);
}

/// The number in a link that consists of the prefix and digits; 0 for any other text.
inline std::uint32_t NumberOfLink(std::wstring_view link, std::wstring_view prefix) {
    return link.starts_with(prefix) ? ParseUnsigned(link.substr(prefix.size())).value_or(0) : 0;
}
