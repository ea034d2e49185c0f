#include "plugins/layers/kml/TimeText.h"

#include "platform/objects/VariantTime.h"
#include "platform/text/CodePages.h"
#include "plugins/layers/kml/TextValues.h"

#include <charconv>
#include <ctime>
#include <optional>

namespace LumoLayer {
namespace {

/// So many digits, which are taken off the text.
std::optional<int> TakeNumber(std::string_view& text, std::size_t digits) {
    unsigned number = 0;
    const char* const end = text.data() + std::min(digits, text.size());
    const auto [stop, error] = std::from_chars(text.data(), end, number);
    if (error != std::errc() || stop != text.data() + digits)
        return std::nullopt;
    text.remove_prefix(digits);
    return static_cast<int>(number);
}

bool Take(std::string_view& text, char sign) {
    const bool isThere = text.starts_with(sign);
    text.remove_prefix(isThere);
    return isThere;
}

struct DateTime {
    tm time{};
    /// How many of year, month, day, hour, minute and second are there.
    int parts = 0;
    /// Seconds to the east; nothing for the local time.
    std::optional<int> zone;
};

std::optional<int> TakeZone(std::string_view& text) {
    if (Take(text, 'Z'))
        return 0;
    const int direction = Take(text, '+') ? 1 : Take(text, '-') ? -1 : 0;
    const auto hours = direction != 0 ? TakeNumber(text, 2) : std::nullopt;
    const auto minutes = hours && Take(text, ':') ? TakeNumber(text, 2) : std::nullopt;
    return minutes ? std::optional(direction * (*hours * 60 + *minutes) * 60) : std::nullopt;
}

std::optional<DateTime> ParseDateTime(std::string_view text) {
    DateTime result;
    int values[] = {0, 1, 1, 0, 0, 0};
    do {
        const auto value = TakeNumber(text, result.parts == 0 ? 4 : 2);
        if (!value)
            return std::nullopt;
        values[result.parts++] = *value;
    } while (result.parts < 6 && Take(text, "--T::"[result.parts - 1]));
    if (result.parts == 6 && Take(text, '.')) // parts of a second
        text.remove_prefix(std::min(text.find_first_not_of("0123456789"), text.size()));
    result.zone = TakeZone(text);
    const auto [year, month, day, hour, minute, second] = values;
    result.time = {.tm_sec = second,
                   .tm_min = minute,
                   .tm_hour = hour,
                   .tm_mday = day,
                   .tm_mon = month - 1,
                   .tm_year = year - 1900,
                   .tm_isdst = -1};
    const bool isSane = month >= 1 && month <= 12 && day >= 1 && day <= 31 && hour <= 24 && minute < 60 && second <= 60;
    return text.empty() && isSane ? std::optional(result) : std::nullopt;
}

double MomentOf(const tm& time) {
    const auto word = [](int value) { return static_cast<WORD>(value); };
    const SYSTEMTIME parts{.wYear = word(time.tm_year + 1900),
                           .wMonth = word(time.tm_mon + 1),
                           .wDay = word(time.tm_mday),
                           .wHour = word(time.tm_hour),
                           .wMinute = word(time.tm_min),
                           .wSecond = word(time.tm_sec)};
    DATE moment = 0;
    return SystemTimeToVariantTime(&parts, &moment) ? moment : 0;
}

} // namespace

double KMLTextToMoment(std::wstring_view text, bool isEnd, bool hasDayNumbers) {
    const double number = KMLTextToFloat(text);
    const bool isYear = !hasDayNumbers && text.size() == 4 && number >= 1000; // as a day, that would be before 1928
    if (number != 0 && !isYear)
        return number;
    auto found = ParseDateTime(Platform::ToUtf8(text));
    if (!found)
        return 0;
    tm& time = found->time;
    if (isEnd && found->parts <= 3)
        ++(found->parts == 1 ? time.tm_year : found->parts == 2 ? time.tm_mon : time.tm_mday);
    const std::time_t moment = timegm(&time); // which also brings a 32nd of December into order
    if (!found->zone)
        return MomentOf(time);
    const std::time_t universal = moment - *found->zone;
    return localtime_r(&universal, &time) ? MomentOf(time) : 0;
}

std::wstring MomentToKMLText(double moment) {
    SYSTEMTIME parts{};
    VariantTimeToSystemTime(moment, &parts);
    tm time{.tm_sec = parts.wSecond,
            .tm_min = parts.wMinute,
            .tm_hour = parts.wHour,
            .tm_mday = parts.wDay,
            .tm_mon = parts.wMonth - 1,
            .tm_year = parts.wYear - 1900,
            .tm_isdst = -1};
    std::mktime(&time);
    const long minutes = std::abs(time.tm_gmtoff) / 60;
    wchar_t text[64];
    std::swprintf(text, std::size(text), L"%04u-%02u-%02uT%02u:%02u:%02u%c%02ld:%02ld", parts.wYear, parts.wMonth,
                  parts.wDay, parts.wHour, parts.wMinute, parts.wSecond, time.tm_gmtoff < 0 ? '-' : '+', minutes / 60,
                  minutes % 60);
    return text;
}

} // namespace LumoLayer
