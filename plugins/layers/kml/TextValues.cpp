#include "plugins/layers/kml/TextValues.h"

#include "platform/system/CodePages.h"

#include <boost/algorithm/string/trim.hpp>

#include <charconv>
#include <cmath>

namespace LumoLayer {
namespace {

/// The value when it is the whole text, or else 0.
template <class Number>
Number Parse(std::wstring_view text, auto form) {
    const std::string digits = boost::trim_copy(Platform::ToUtf8(text));
    const char* const end = digits.data() + digits.size();
    const bool hasPlus = digits.starts_with('+') && !digits.starts_with("+-");
    Number value{};
    const auto [stop, error] = std::from_chars(digits.data() + hasPlus, end, value, form);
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
    return static_cast<std::int32_t>(Parse<std::uint32_t>(text, 16));
}

std::wstring IntToHex(std::int32_t value) {
    return EightDigits(L"%08X", value);
}

std::wstring IntToKMLColor(std::int32_t value) {
    return EightDigits(L"%08x", value);
}

double KMLTextToFloat(std::wstring_view text) {
    const double value = Parse<double>(text, std::chars_format::general);
    return std::isfinite(value) ? value : 0;
}

std::wstring FloatToKMLText(double value) {
    char text[32];
    char* const end = std::to_chars(text, std::end(text), value, std::chars_format::general, 15).ptr;
    return std::wstring(text, end);
}

std::wstring ExtractBareFileName(std::wstring_view path) {
    const std::wstring_view name = LastName(path);
    const bool hasExtension = name.find(L'.') != name.npos && name != L"." && name != L"..";
    return std::wstring(hasExtension ? name : L"");
}

std::wstring ExtractExtension(std::wstring_view location) {
    if (location.find(L"://") != location.npos)
        location = location.substr(0, location.find_first_of(L"?#"));
    const std::wstring_view name = LastName(location);
    return std::wstring(name.substr(std::min(name.rfind(L'.'), name.size())));
}

} // namespace LumoLayer
