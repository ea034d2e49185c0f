#include "tools/probe/check/HeaderCheck.h"

#include "city/MapGeography.h"
#include "city/Opening.h"
#include "core/text/Utf8.h"
#include "data/file/vesk_data_file.h"
#include "map/engine/data/JQDatabase.h"
#include "tools/probe/check/EncodingFault.h"
#include "tools/probe/check/Findings.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <numbers>
#include <regex>
#include <stdexcept>

namespace Probe {
namespace {

void Require(bool condition, const char* fault) {
    if (!condition)
        throw std::runtime_error(fault);
}

void CheckTexts(const VeskData::data_file_header& header) {
    Require(std::ranges::all_of(header.stat, [](wchar_t unit) { return unit >= L'0' && unit <= L'9'; }),
            "\"stat\" has digits only");
    for (const std::wstring& text : {header.name, header.minfo})
        if (const std::string fault = FindEncodingFault(text); !fault.empty())
            throw std::runtime_error(fault);
}

void CheckIssueDate(const VeskData::data_file_header& header) {
    constexpr double kFirstOf1970 = 25'569, kAhead = 400; // days
    const auto now = std::chrono::floor<std::chrono::days>(std::chrono::system_clock::now()).time_since_epoch();
    const double today = kFirstOf1970 + now.count();
    Require(header.bd < today + kAhead,
            "\"bd\" lies more than a year ahead: write the issue's date as days since 1899-12-30, unless it is this "
            "computer's clock that is wrong");
}

/// The latest year that a text names, or 0.
int LatestYear(const std::wstring& text) {
    static const std::wregex kYear(LR"((^|\D)((19|20)\d\d)(?!\d))");
    int latest = 0;
    for (std::wsregex_iterator year(text.begin(), text.end(), kYear), end; year != end; ++year)
        latest = std::max(latest, std::stoi((*year)[2]));
    return latest;
}

/// A city is no older than its format, nor than its imprint.
void CheckAge(const VeskData::data_file_header& header) {
    constexpr double kDaysInYear = 365.25;
    constexpr const char* kAdvice = ": write it as days since 1899-12-30, not since 1904 or 1970";
    Require(header.bvd == 0 || header.bd >= header.bvd,
            "\"bd\", the issue's date, lies before that of the format, \"bvd\"");
    const int issued = 1900 + static_cast<int>(header.bd / kDaysInYear), imprint = LatestYear(header.minfo);
    if (imprint > issued + 2)
        throw std::runtime_error("\"bd\" lies in " + std::to_string(issued) + ", but \"minfo\" speaks of " +
                                 std::to_string(imprint) + kAdvice);
}

void CheckTimes(const VeskData::data_file_options& options) {
    constexpr std::uint32_t kSecond = 1000, kHour = 3600, kNever = 0xFFFFFFFF, kFastestWalk = 500;
    Require(options.abtct == 0 || options.abtct >= kSecond, "\"abtct\" is below a second: it is in milliseconds");
    Require(options.ssact <= kHour || options.ssact == kNever, "\"ssact\" is above an hour: it is in seconds");
    Require(options.ctrws >= 10 && options.ctrws <= kFastestWalk,
            "\"ctrws\" is no walker's speed in centimetres a second");
}

/// These are UTF-8, unlike the header's texts.
void CheckOptionTexts(const VeskData::data_file_options& options) {
    for (const auto& [key, text] : {std::pair("adcop", options.adcop), std::pair("ddgc", options.ddgc)}) {
        const bool isReadable = text.empty() || !Utf8ToWide(text).empty();
        const bool hasControls =
            std::ranges::any_of(text, [](unsigned char byte) { return byte < ' ' && byte != '\n'; });
        if (!isReadable || hasControls)
            throw std::runtime_error('"' + std::string(key) +
                                     "\" is no UTF-8: an option is a length and that many bytes, not a `text`");
    }
}

/// Other projections have numbered zones too.
void CheckZone(const std::string& projection, double centralMeridian) {
    static const std::regex kMeridian(R"re("central_meridian"\s*,\s*(-?[\d.]+))re", std::regex::icase);
    std::smatch found;
    const double degrees = centralMeridian * 180 / std::numbers::pi;
    if (std::regex_search(projection, found, kMeridian) && std::abs(std::stod(found[1]) - degrees) > 0.01)
        throw std::runtime_error("\"msref\" must be a zone of UTM: its central meridian is " + found[1].str() +
                                 ", but the zone in its name has " + std::to_string(std::lround(degrees)));
}

/// A zone is some 700 km wide, and begins at the equator.
void CheckPlaceInZone(const MapGeography& geography, const jqMap::GeoRect& extent) {
    constexpr double kWest = 100'000, kEast = 900'000, kNorth = 10'000'000; // metres
    const auto place = geography.LocalToUTM({(double(extent.x1) + extent.x2) / 2, (double(extent.y1) + extent.y2) / 2});
    Require(place.x > kWest && place.x < kEast && place.y > 0 && place.y < kNorth,
            "\"msref\" puts the map outside its zone: the last two numbers are the map's x and y of the point whose "
            "easting and northing are 0");
}

void CheckGeography(VeskData::vesk_data_file& file) {
    const VeskData::map_reference& reference = file.get_options().msref;
    if (reference == VeskData::map_reference())
        return;
    jqMap::jqcmp::JQDatabase map;
    map.OpenFromView(file.get_map_part());
    const MapGeography geography(reference, map.GetExtent());
    Require(geography.HasTransformation(),
            "\"msref\" needs a zone of UTM, with a name that ends like \"_37N\", and two scales that aren't 0");
    CheckZone(reference.text, geography.GetProjection().centralMeridian);
    Require(static_cast<std::int32_t>(reference.numbers[0]) > 0 && static_cast<std::int32_t>(reference.numbers[1]) < 0,
            "\"msref\": the scale of y must be negative, and that of x positive, since the map's y grows to the south");
    try {
        geography.GetMapGeoBounds();
    } catch (const std::exception&) {
        throw std::runtime_error("\"msref\" puts the map beyond the earth");
    }
    CheckPlaceInZone(geography, map.GetExtent());
}

} // namespace

void CheckHeader(VeskData::vesk_data_file& file, Findings& findings) {
    findings.Try("blocks", [&] { CheckOpening(file.path()); });
    findings.Try("header", [&] { CheckTexts(file.get_header()); });
    findings.Try("header", [&] { CheckIssueDate(file.get_header()); });
    findings.Try("header", [&] { CheckAge(file.get_header()); });
    findings.Try("options", [&] {
        Require(file.get_options().rnprj == VeskData::data_file_options().rnprj,
                "\"rnprj\" must be \"UMLRULIC\" where there are options, or streets aren't found on the map");
    });
    findings.Try("options", [&] { CheckTimes(file.get_options()); });
    findings.Try("options", [&] { CheckOptionTexts(file.get_options()); });
    findings.Try("options", [&] { CheckGeography(file); });
}

} // namespace Probe
