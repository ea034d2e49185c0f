#include "plugins/layers/kml/CoordinatesText.h"

namespace LumoLayer {
namespace {

constexpr bool IsSpace(wchar_t unit) {
    return unit <= L' ';
}

std::wstring_view Trim(std::wstring_view text) {
    while (!text.empty() && IsSpace(text.front()))
        text.remove_prefix(1);
    while (!text.empty() && IsSpace(text.back()))
        text.remove_suffix(1);
    return text;
}

/// Takes the next run of characters that are spaces, or that are not.
std::wstring_view TakeRun(std::wstring_view& text, bool ofSpaces) {
    const std::size_t length = std::ranges::find(text, !ofSpaces, IsSpace) - text.begin();
    const std::wstring_view run = text.substr(0, length);
    text.remove_prefix(length);
    return run;
}

/// "37.6,55.7" or more, but not "37.6,".
bool HoldsTwoValues(std::wstring_view run) {
    const std::size_t comma = run.find(L',');
    return comma != 0 && comma < run.size() - 1;
}

/// Whether the space between two runs parts tuples. In "1,2, 3,4," it does, although it touches a comma.
bool IsBoundary(std::wstring_view before, std::wstring_view after) {
    return (!before.ends_with(L',') && !after.starts_with(L',')) || (HoldsTwoValues(before) && HoldsTwoValues(after));
}

/// The text up to the next comma, which is taken as well.
std::wstring TakeValue(std::wstring_view& tuple) {
    const std::size_t comma = std::min(tuple.find(L','), tuple.size());
    const std::wstring_view value = Trim(tuple.substr(0, comma));
    tuple.remove_prefix(std::min(comma + 1, tuple.size()));
    return std::wstring(value);
}

TKMLCoordinate ParseTuple(std::wstring_view tuple) {
    TKMLCoordinate values;
    if (tuple.find(L',') != tuple.npos)
        values.longitude = TakeValue(tuple);
    values.latitude = TakeValue(tuple);
    values.altitude = TakeValue(tuple);
    return values;
}

} // namespace

std::vector<TKMLCoordinate> TextToCoordinates(std::wstring_view text) {
    std::vector<TKMLCoordinate> tuples;
    text = Trim(text);
    const wchar_t* start = text.data();
    while (!text.empty()) {
        const std::wstring_view run = TakeRun(text, false);
        TakeRun(text, true);
        if (std::wstring_view rest = text; rest.empty() || IsBoundary(run, TakeRun(rest, false))) {
            tuples.push_back(ParseTuple({start, run.data() + run.size()}));
            start = text.data();
        }
    }
    return tuples;
}

std::wstring CoordinatesToText(const std::vector<TKMLCoordinate>& tuples) {
    std::wstring text;
    for (const auto& [longitude, latitude, altitude] : tuples) {
        if (!text.empty())
            text += L' ';
        text += longitude + L',' + latitude + L',' + (altitude.empty() ? L"0" : altitude);
    }
    return text;
}

} // namespace LumoLayer
