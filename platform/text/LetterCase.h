#pragma once

#include <string>
#include <string_view>

namespace Platform {

// Texts in any case: of all letters, Cyrillic ones too, whatever the locale.

wchar_t FoldCase(wchar_t letter);
std::wstring FoldCase(std::wstring_view text);

bool EqualInAnyCase(std::wstring_view a, std::wstring_view b);
bool ContainsInAnyCase(std::wstring_view text, std::wstring_view sought);

} // namespace Platform
