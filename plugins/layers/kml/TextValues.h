#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// What the texts of KML stand for. A text that can't be read gives 0.

namespace LumoLayer {

std::int32_t HexToInt(std::wstring_view text);
/// We write some numbers as exactly eight hexadecimal digits. Other programs write decimal ones, with fractions
/// (FROZEN.md).
std::int32_t HexOrDecimalToInt(std::wstring_view text);
/// Always eight digits, in capital letters.
std::wstring IntToHex(std::int32_t value);

/// Hexadecimal digits for alpha, blue, green and red. The low 24 bits are a colour of the platform.
inline std::int32_t KMLColorToInt(std::wstring_view text) {
    return HexToInt(text);
}
/// Always eight digits, in small letters.
std::wstring IntToKMLColor(std::int32_t value);

double KMLTextToFloat(std::string_view text);
double KMLTextToFloat(std::wstring_view text);
/// As short as 15 digits allow.
std::wstring FloatToKMLText(double value);

constexpr std::size_t kFloatLength = 32;
/// The same, into so much room. Gives the end.
char* WriteFloat(char* target, double value);

inline std::wstring BoolToKMLText(bool flag) {
    return flag ? L"1" : L"0";
}

/// Any text but "0" and an empty one.
inline bool KMLTextIsTrue(std::wstring_view text) {
    return !text.empty() && text != L"0";
}

/// Whether it begins with "http:" or "https:".
bool IsWebAddress(std::wstring_view text);

/// The last name of a path or web address. Empty for a name without an extension, so never a folder such as "..".
std::wstring ExtractBareFileName(std::wstring_view path);

/// Of several pictures with one name, the others are called "2_icon.png" and so on.
std::wstring_view WithoutNumber(std::wstring_view pictureName);

/// From the last dot of the last name on, or empty. The query of a web address is no part of it.
std::wstring ExtractExtension(std::wstring_view location);

} // namespace LumoLayer
