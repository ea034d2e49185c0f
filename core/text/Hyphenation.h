#pragma once

#include <string>
#include <string_view>

/// A word may be split here, with a hyphen at the end of the line.
constexpr wchar_t kOptionalHyphen = 0x1F;
/// A word may be split here, after a hyphen of its own.
constexpr wchar_t kBreakAfterHyphen = 0x1E;

/// The text with those two marks where its Russian words may be split.
std::wstring HyphenateRu(std::wstring_view text);
