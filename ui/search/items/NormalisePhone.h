#pragma once

#include <string>
#include <string_view>

/// A typed number as the directory compares it: without spaces and dashes, and without an area code in brackets and
/// all that stands before it. Without such a code, "+7" becomes "8".
std::wstring NormalisePhone(std::wstring_view text);

/// Normalised, the text is five digits or more and nothing else.
bool IsPhoneLike(std::wstring_view text);
