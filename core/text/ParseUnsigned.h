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
