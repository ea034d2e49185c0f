#pragma once

#include <string>
#include <string_view>

/// To and from the ANSI code page, which is UTF-8. What cannot be converted becomes U+FFFD; null gives the empty text.
std::wstring AnsiToWide(const char* text);
std::wstring AnsiToWide(std::string_view text);
std::string WideToAnsi(const wchar_t* text);
std::string WideToAnsi(std::wstring_view text);

/// For the formats that name code page 1251. A character that it lacks becomes "?".
std::wstring Cp1251ToWide(std::string_view text);
std::string WideToCp1251(std::wstring_view text);

/// Decodes what a file or a server delivered: skips a byte-order mark that is followed by text, and puts U+FFFD for
/// malformed bytes.
std::wstring DecodeUtf8Text(std::string_view bytes);

/// Plain decimal.
std::wstring IntToWString(int number);
