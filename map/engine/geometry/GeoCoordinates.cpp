#include "map/engine/geometry/GeoCoordinates.h"

#include "core/Exceptions.h"
#include "core/text/Characters.h"
#include "core/text/Conversion.h"
#include "core/text/StringResource.h"
#include "strings/EngineText.h"

#include <boost/regex.hpp>

#include <charconv>
#include <cwchar>

namespace jqMap {
namespace {

constexpr double kLatitudeLimit = 90;
constexpr double kLongitudeLimit = 180;
constexpr double kMarginAroundMap = 2;
constexpr int kSixty = 60;
constexpr int kHundred = 100;

constexpr wchar_t kIncorrectFormat[] = L"incorrect DMS format";

/// The groups of one coordinate, counted from its first.
enum Group { kSign, kDegrees, kMinutes, kSeconds, kLatinLetter, kCyrillicLetter, kGroupCount };
constexpr int kLatitudeGroups = 1;
constexpr int kLongitudeGroups = kLatitudeGroups + kGroupCount;

/// The pattern takes one space wherever it takes several, and long runs would make it backtrack for seconds.
std::wstring WithSingleSpaces(const std::wstring& text) {
    static const boost::wregex spaces(LR"(\s+)");
    return boost::regex_replace(text, spaces, L" ");
}

bool Match(const std::wstring& text, boost::wsmatch& groups) {
    static const boost::wregex pattern(LR"(\s*([+-]?)(\d{1,2})°\s*(\d{1,2})['′]\s*((?:\d+(?:[.,]\d+)?)?(?:''|″))?\s*)"
                                       LR"((?:([nNsS]?)|([СсЮю]?)\.?\s*[шШ]?\.?)\s*[\s|;])"
                                       LR"(\s*([+-]?)(\d{1,3})°\s*(\d{1,2})['′]\s*((?:\d+(?:[.,]\d+)?)?(?:''|″))?\s*)"
                                       LR"((?:([EWew]?)|([ВвЗз]?)\.?\s*[дД]?\.?)\s*)");
    return boost::regex_match(text, groups, pattern);
}

double LeadingNumber(const std::wstring& text) {
    if (text.empty() || !IsDigit(text.front()))
        throw tstd::umsgexception(kIncorrectFormat);
    std::string digits = WideToAnsi(text);
    std::ranges::replace(digits, ',', '.');
    double value = std::numeric_limits<double>::max(); // stays when there are too many digits
    std::from_chars(digits.data(), digits.data() + digits.size(), value);
    return value;
}

double ParseDMS(const boost::wsmatch& groups, int first) {
    const double degrees = LeadingNumber(groups[first + kDegrees]);
    const double minutes = LeadingNumber(groups[first + kMinutes]);
    if (minutes >= kSixty)
        throw tstd::umsgexception(L"minutes' value is out of range");
    const double seconds = groups.length(first + kSeconds) == 0 ? 0 : LeadingNumber(groups[first + kSeconds]);
    if (seconds >= kSixty)
        throw tstd::umsgexception(L"seconds' value is out of range");
    return (seconds / kSixty + minutes) / kSixty + degrees;
}

/// +1 or -1
int ResolveHemisphere(const boost::wsmatch& groups, int first) {
    const std::wstring sign = groups[first + kSign];
    const std::wstring letter = groups.str(first + kLatinLetter) + groups.str(first + kCyrillicLetter);
    const auto negative = [](const std::wstring& mark) { return mark.find_first_of(L"-swSWюзЮЗ") != mark.npos; };
    if (!sign.empty() && !letter.empty() && negative(sign) != negative(letter))
        throw tstd::umsgexception(L"hemisphere sign not equivalent with hemisphere letter");
    return negative(sign + letter) ? -1 : 1;
}

double NearMap(double value, double low, double high, double limit) {
    return std::min(std::max(value, std::max(low - kMarginAroundMap, -limit)),
                    std::min(high + kMarginAroundMap, limit));
}

} // namespace

std::wstring FormatDMS(double degrees, std::wstring_view positiveSuffix, std::wstring_view negativeSuffix) {
    const double magnitude = std::abs(degrees);
    const double minutes = (magnitude - std::floor(magnitude)) * kSixty;
    const double seconds = (minutes - std::floor(minutes)) * kSixty;
    const int hundredths = ToCoordinate((seconds - std::floor(seconds)) * kHundred + 0.5);

    // Summed up and taken apart again, so that the rounding carries.
    const std::int64_t wholeMinutes = std::int64_t{ToCoordinate(magnitude)} * kSixty + ToCoordinate(minutes);
    const long long wholeSeconds = wholeMinutes * kSixty + ToCoordinate(seconds) + hundredths / kHundred;
    wchar_t text[32];
    std::swprintf(text, std::size(text), L"%lld°%02lld'%02lld.%02d''", wholeSeconds / kSixty / kSixty,
                  wholeSeconds / kSixty % kSixty, wholeSeconds % kSixty, hundredths % kHundred);
    return std::wstring(text).append(degrees >= 0 ? positiveSuffix : negativeSuffix);
}

bool IsDMSText(const std::wstring& text) {
    boost::wsmatch groups;
    return Match(WithSingleSpaces(text), groups);
}

GeoCoordinates GeoCoordinates::Parse(const std::wstring& text) {
    const std::wstring tidy = WithSingleSpaces(text);
    boost::wsmatch groups;
    if (!Match(tidy, groups))
        throw tstd::umsgexception(kIncorrectFormat);
    const double latitude = ParseDMS(groups, kLatitudeGroups);
    const double longitude = ParseDMS(groups, kLongitudeGroups);
    if (latitude > kLatitudeLimit || longitude > kLongitudeLimit)
        throw tstd::umsgexception(L"degrees' value is out of range");
    return {latitude * ResolveHemisphere(groups, kLatitudeGroups),
            longitude * ResolveHemisphere(groups, kLongitudeGroups)};
}

std::wstring GeoCoordinates::Format() const {
    return FormatDMS(latitude, LoadStringResource(EngineText::kNorthLetter),
                     LoadStringResource(EngineText::kSouthLetter)) +
           L"; " +
           FormatDMS(longitude, LoadStringResource(EngineText::kEastLetter),
                     LoadStringResource(EngineText::kWestLetter));
}

GeoBounds GeoCoordinates::GetMapGeoBounds(const GeoRect& extent, const LocalToGeo& localToGeo) {
    std::array<GeoCoordinates, 4> corners;
    std::ranges::transform(extent.AllCorners(), corners.begin(), localToGeo);
    const auto [south, north] = std::ranges::minmax(corners, {}, &GeoCoordinates::latitude);
    const auto [west, east] = std::ranges::minmax(corners, {}, &GeoCoordinates::longitude);
    return {south.latitude, north.latitude, west.longitude, east.longitude};
}

bool GeoCoordinates::IsInsideMap(const GeoBounds& bounds) const {
    return bounds.south <= latitude && latitude <= bounds.north && bounds.west <= longitude && longitude <= bounds.east;
}

tagGeoPoint GeoCoordinates::ToMapPoint(const GeoBounds& bounds, const GeoToLocal& geoToLocal) const {
    try {
        return geoToLocal({NearMap(latitude, bounds.south, bounds.north, kLatitudeLimit),
                           NearMap(longitude, bounds.west, bounds.east, kLongitudeLimit)});
    } catch (...) {
        return {kNoCoordinate, kNoCoordinate};
    }
}

} // namespace jqMap
