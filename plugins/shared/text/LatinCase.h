#pragma once

#include <algorithm>
#include <string_view>

constexpr wchar_t ToLowerLatin(wchar_t unit) {
    return unit >= L'A' && unit <= L'Z' ? unit + (L'a' - L'A') : unit;
}

constexpr wchar_t ToUpperLatin(wchar_t unit) {
    return unit >= L'a' && unit <= L'z' ? unit - (L'a' - L'A') : unit;
}

/// Compares the letters A to Z without regard to case, and all else exactly.
constexpr bool EqualNoLatinCase(std::wstring_view a, std::wstring_view b) {
    return a.size() == b.size() && std::ranges::equal(a, b, {}, ToLowerLatin, ToLowerLatin);
}
