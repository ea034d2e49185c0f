#include "platform/html/style/Values.h"

#include "platform/html/style/Syntax.h"

#include <charconv>
#include <cmath>

#include <gdk/gdk.h>

namespace Platform::Html {

std::vector<std::string_view> WordsOf(std::string_view value) {
    return SplitAtTopLevel(value, " ");
}

std::optional<float> ParseNumber(std::string_view value) {
    float number = 0;
    const char* const end = value.data() + value.size();
    const auto result = std::from_chars(value.data(), end, number, std::chars_format::fixed);
    const bool isWhole = result.ec == std::errc() && result.ptr == end;
    return isWhole && std::isfinite(number) ? std::optional(number) : std::nullopt;
}

std::optional<Length> ParseLength(std::string_view value, float em) {
    const std::string_view digits = value.substr(0, value.find_first_not_of("-.0123456789"));
    const std::string_view unit = value.substr(digits.size());
    const auto number = ParseNumber(digits);
    if (!number)
        return std::nullopt;
    if (unit == "%" || unit == "%%")
        return Length{Length::Unit::Percent, *number, unit == "%%"};
    if (unit == "em")
        return Length{Length::Unit::Px, *number * em};
    return unit.empty() || unit == "px" ? std::optional(Length{Length::Unit::Px, *number}) : std::nullopt;
}

std::optional<Colour> ParseColour(std::string_view value) {
    if (value == "transparent")
        return kTransparent;
    GdkRGBA colour;
    if (!gdk_rgba_parse(&colour, std::string(value).c_str()))
        return std::nullopt;
    const auto byte = [](double share) { return static_cast<BYTE>(std::lround(share * 0xFF)); };
    return Colour{byte(colour.red), byte(colour.green), byte(colour.blue), byte(colour.alpha)};
}

} // namespace Platform::Html
