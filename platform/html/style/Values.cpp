#include "platform/html/style/Values.h"

#include "platform/html/style/Syntax.h"
#include "platform/html/tree/Ascii.h"

#include <charconv>
#include <cmath>

#include <pango/pango.h>

namespace Platform::Html {
namespace {

BYTE ToByte(double share) {
    return static_cast<BYTE>(std::lround(std::clamp(share, 0.0, 1.0) * 0xFF));
}

/// A colour's part is a number up to 255 or a percentage, but its opacity a share.
std::optional<BYTE> ParseChannel(std::string_view value, bool isOpacity) {
    const bool isPercentage = !isOpacity && value.ends_with('%');
    value = Trim(value.substr(0, value.size() - isPercentage));
    Skip(value, '+');
    double number = 0;
    const auto result = std::from_chars(value.data(), value.data() + value.size(), number);
    if (result.ec != std::errc() || result.ptr != value.data() + value.size())
        return std::nullopt;
    return ToByte(isOpacity ? number : number / (isPercentage ? 100 : 0xFF));
}

/// What follows "rgb" or "rgba".
std::optional<Colour> ParseChannels(std::string_view value, std::size_t count) {
    value = Trim(value);
    if (!value.starts_with('(') || !value.ends_with(')'))
        return std::nullopt;
    const std::vector<std::string_view> parts = SplitAtTopLevel(value.substr(1, value.size() - 2), ",");
    if (parts.size() != count)
        return std::nullopt;

    std::optional<BYTE> channels[] = {0, 0, 0, 0xFF};
    for (std::size_t index = 0; index < count; ++index)
        if (!(channels[index] = ParseChannel(parts[index], index == 3)))
            return std::nullopt;
    return Colour{*channels[0], *channels[1], *channels[2], *channels[3]};
}

} // namespace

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
    if (value.starts_with("rgb"))
        return value.starts_with("rgba") ? ParseChannels(value.substr(4), 4) : ParseChannels(value.substr(3), 3);

    PangoColor colour;
    if (!pango_color_parse(&colour, std::string(value).c_str()))
        return std::nullopt;
    const auto byte = [](guint16 part) { return ToByte(part / 65535.0); };
    return Colour{byte(colour.red), byte(colour.green), byte(colour.blue), 0xFF};
}

} // namespace Platform::Html
