#include "plugins/layers/kml/CoordinatesText.h"

#include "plugins/layers/kml/TextValues.h"

#include <algorithm>

namespace LumoLayer {
namespace {

constexpr bool IsSpace(char unit) {
    return static_cast<unsigned char>(unit) <= ' ';
}

std::string_view Trim(std::string_view text) {
    while (!text.empty() && IsSpace(text.front()))
        text.remove_prefix(1);
    while (!text.empty() && IsSpace(text.back()))
        text.remove_suffix(1);
    return text;
}

/// Takes the next run of characters that are spaces, or that are not.
std::string_view TakeRun(std::string_view& text, bool ofSpaces) {
    const std::size_t length = std::ranges::find(text, !ofSpaces, IsSpace) - text.begin();
    const std::string_view run = text.substr(0, length);
    text.remove_prefix(length);
    return run;
}

/// "37.6,55.7" or more, but not "37.6,".
bool HoldsTwoValues(std::string_view run) {
    const std::size_t comma = run.find(',');
    return comma != 0 && comma < run.size() - 1;
}

/// Whether the space between two runs parts tuples. In "1,2, 3,4," it does, although it touches a comma.
bool IsBoundary(std::string_view before, std::string_view after) {
    return (!before.ends_with(',') && !after.starts_with(',')) || (HoldsTwoValues(before) && HoldsTwoValues(after));
}

/// The text up to the next comma, which is taken as well.
double TakeValue(std::string_view& tuple) {
    const std::size_t comma = std::min(tuple.find(','), tuple.size());
    const double value = KMLTextToFloat(tuple.substr(0, comma));
    tuple.remove_prefix(std::min(comma + 1, tuple.size()));
    return value;
}

TKMLCoordinate ParseTuple(std::string_view tuple) {
    TKMLCoordinate values;
    if (tuple.find(',') != tuple.npos)
        values.longitude = TakeValue(tuple);
    values.latitude = TakeValue(tuple);
    values.altitude = TakeValue(tuple);
    return values;
}

void AppendFloat(std::string& text, double value) {
    char digits[kFloatLength];
    text.append(digits, WriteFloat(digits, value));
}

} // namespace

std::vector<TKMLCoordinate> TextToCoordinates(std::string_view text) {
    std::vector<TKMLCoordinate> tuples;
    text = Trim(text);
    const char* start = text.data();
    while (!text.empty()) {
        const std::string_view run = TakeRun(text, false);
        TakeRun(text, true);
        if (std::string_view rest = text; rest.empty() || IsBoundary(run, TakeRun(rest, false))) {
            tuples.push_back(ParseTuple({start, run.data() + run.size()}));
            start = text.data();
        }
    }
    return tuples;
}

std::string CoordinatesToText(const std::vector<TKMLCoordinate>& tuples) {
    std::string text;
    for (const auto& [longitude, latitude, altitude] : tuples) {
        if (!text.empty())
            text += ' ';
        AppendFloat(text, longitude);
        AppendFloat(text += ',', latitude);
        AppendFloat(text += ',', altitude);
    }
    return text;
}

} // namespace LumoLayer
