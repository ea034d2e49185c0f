#pragma once

#include <string>
#include <string_view>

/// A typed number as VeskData::filter_phone takes it: without spaces, dashes, dots and the word for a phone before it.
/// Of a number with its area code only the digits are left; of a part of one, all from the code in brackets on.
std::wstring NormalisePhone(std::wstring_view text);

/// The number as it is typed, without the word for a phone before it.
std::wstring_view TypedNumber(std::wstring_view text);

/// Whether the text begins with the word for a phone, which may be cut short.
bool HasPhoneWord(std::wstring_view text);

/// Normalised, the text is a number of five digits or more and nothing else.
bool IsPhoneLike(std::wstring_view text);
