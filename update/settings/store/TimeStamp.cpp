#include "update/settings/store/TimeStamp.h"

#include "core/text/Characters.h"
#include "core/text/Conversion.h"

#include <cstdio>

namespace UpdateUtil {

using namespace std::chrono;

namespace {

constexpr year kFirstYear{1400};
constexpr year kLastYear{10000};
constexpr std::size_t kFractionDigits = 6;

/// What follows the seconds: nothing, or a point and digits.
std::optional<microseconds> ParseFraction(std::string text) {
    if (text.empty())
        return microseconds(0);
    if (text.front() != '.' || !std::all_of(text.begin() + 1, text.end(), IsDigit))
        return std::nullopt;

    text.resize(1 + kFractionDigits, '0');
    return microseconds(std::stoi(text.substr(1)));
}

} // namespace

std::wstring FormatTimeStamp(const std::optional<LocalTime>& time) {
    if (!time)
        return L"not-a-date-time";

    const year_month_day date(floor<days>(*time));
    const hh_mm_ss clock(*time - floor<days>(*time));
    char text[80];
    const int length =
        std::snprintf(text, sizeof text, "%04d-%02u-%02uT%02ld:%02ld:%02ld", int(date.year()), unsigned(date.month()),
                      unsigned(date.day()), clock.hours().count(), clock.minutes().count(), clock.seconds().count());
    if (clock.subseconds() != 0us)
        std::snprintf(text + length, sizeof text - length, ".%06ld", clock.subseconds().count());
    return AnsiToWide(text);
}

std::optional<LocalTime> ParseTimeStamp(const std::wstring& text) {
    const std::string narrow = WideToAnsi(text);
    unsigned y, m, d, hour, minute, second;
    int length = 0;
    if (std::sscanf(narrow.c_str(), "%5u-%2u-%2uT%2u:%2u:%2u%n", &y, &m, &d, &hour, &minute, &second, &length) != 6)
        return std::nullopt;

    const year_month_day date{year(std::min<unsigned>(y, int(year::max()))), month(m), day(d)};
    const auto fraction = ParseFraction(narrow.substr(length));
    if (!date.ok() || date.year() < kFirstYear || date.year() > kLastYear || !fraction)
        return std::nullopt;
    return local_days(date) + hours(hour) + minutes(minute) + seconds(second) + *fraction;
}

} // namespace UpdateUtil
