#include "plugins/layers/kml/TextValues.h"

#include "platform/programs/Shell.h"
#include "platform/text/CodePages.h"
#include "platform/text/LetterCase.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace LumoLayer {
namespace {

std::string_view Trimmed(std::string_view text) {
    constexpr const char* kSpaces = " \t\r\n\v\f";
    text.remove_prefix(std::min(text.find_first_not_of(kSpaces), text.size()));
    return text.substr(0, text.find_last_not_of(kSpaces) + 1);
}

/// The value when it is the whole text, or else 0.
template <class Number>
Number Parse(std::string_view text, auto form) {
    text = Trimmed(text);
    const char* const end = text.data() + text.size();
    const bool hasPlus = text.starts_with('+') && !text.starts_with("+-");
    Number value{};
    const auto [stop, error] = std::from_chars(text.data() + hasPlus, end, value, form);
    return error == std::errc() && stop == end ? value : Number{};
}

std::wstring EightDigits(const wchar_t* format, std::int32_t value) {
    wchar_t text[9];
    std::swprintf(text, std::size(text), format, static_cast<unsigned>(value));
    return text;
}

std::wstring_view LastName(std::wstring_view path) {
    return path.substr(path.find_last_of(L"/\\") + 1);
}

} // namespace

std::int32_t HexToInt(std::wstring_view text) {
    return static_cast<std::int32_t>(Parse<std::uint32_t>(Platform::ToUtf8(text), 16));
}

std::int32_t HexOrDecimalToInt(std::wstring_view text) {
    constexpr std::wstring_view kDigits = L"0123456789abcdefABCDEF";
    if (text.size() == 8 && text.find_first_not_of(kDigits) == text.npos)
        return HexToInt(text);
    constexpr double kMost = std::numeric_limits<std::int32_t>::max();
    return static_cast<std::int32_t>(std::lround(std::clamp(KMLTextToFloat(text), -kMost, kMost)));
}

std::wstring IntToHex(std::int32_t value) {
    return EightDigits(L"%08X", value);
}

std::wstring IntToKMLColor(std::int32_t value) {
    return EightDigits(L"%08x", value);
}

double KMLTextToFloat(std::string_view text) {
    const double value = Parse<double>(text, std::chars_format::general);
    return std::isfinite(value) ? value : 0;
}

double KMLTextToFloat(std::wstring_view text) {
    return KMLTextToFloat(Platform::ToUtf8(text));
}

std::wstring FloatToKMLText(double value) {
    char text[kFloatLength];
    return std::wstring(text, WriteFloat(text, value));
}

char* WriteFloat(char* target, double value) {
    // The shortest text that gives the value again is found much faster. Mostly it is the one that is wanted.
    constexpr std::ptrdiff_t kFifteenDigits = 16; // with the point
    if (const double size = std::abs(value); size >= 1e-4 && size < 1e15) {
        char* const end = std::to_chars(target, target + kFloatLength, value, std::chars_format::fixed).ptr;
        if (end - target <= kFifteenDigits)
            return end;
    }
    return std::to_chars(target, target + kFloatLength, value, std::chars_format::general, 15).ptr;
}

bool IsWebAddress(std::wstring_view text) {
    const std::wstring_view scheme = Platform::SchemeOf(text);
    return Platform::EqualInAnyCase(scheme, L"http") || Platform::EqualInAnyCase(scheme, L"https");
}

std::wstring ExtractBareFileName(std::wstring_view path) {
    const std::wstring_view name = LastName(path);
    const bool hasExtension = name.find(L'.') != name.npos && name != L"." && name != L"..";
    return std::wstring(hasExtension ? name : L"");
}

std::wstring_view WithoutNumber(std::wstring_view pictureName) {
    const std::size_t digits = std::min(pictureName.find_first_not_of(L"0123456789"), pictureName.size());
    const bool hasNumber = digits > 0 && pictureName.substr(digits).starts_with(L'_');
    return pictureName.substr(hasNumber ? digits + 1 : 0);
}

std::wstring ExtractExtension(std::wstring_view location) {
    if (location.find(L"://") != location.npos)
        location = location.substr(0, location.find_first_of(L"?#"));
    const std::wstring_view name = LastName(location);
    return std::wstring(name.substr(std::min(name.rfind(L'.'), name.size())));
}

} // namespace LumoLayer
