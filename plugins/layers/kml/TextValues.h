#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// What the texts of KML stand for. A text that can't be read gives 0.

namespace LumoLayer {

std::int32_t HexToInt(std::wstring_view text);
/// Always eight digits, in capital letters.
std::wstring IntToHex(std::int32_t value);

/// Hexadecimal digits for alpha, blue, green and red. The low 24 bits are a colour of the platform.
inline std::int32_t KMLColorToInt(std::wstring_view text) {
    return HexToInt(text);
}
/// Always eight digits, in small letters.
std::wstring IntToKMLColor(std::int32_t value);

double KMLTextToFloat(std::wstring_view text);
/// As short as 15 digits allow.
std::wstring FloatToKMLText(double value);

inline std::wstring BoolToKMLText(bool flag) {
    return flag ? L"1" : L"0";
}

/// Any text but "0" and an empty one.
inline bool KMLTextIsTrue(std::wstring_view text) {
    return !text.empty() && text != L"0";
}

/// The last name of a path or web address. Empty for a name without an extension, so never a folder such as "..".
std::wstring ExtractBareFileName(std::wstring_view path);

/// From the last dot of the last name on, or empty. The query of a web address is no part of it.
std::wstring ExtractExtension(std::wstring_view location);

} // namespace LumoLayer
