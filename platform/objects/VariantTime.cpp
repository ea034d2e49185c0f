#include "platform/objects/VariantTime.h"

#include <chrono>
#include <cmath>

using namespace std::chrono;

namespace {

constexpr sys_days kEpoch = 1899y / December / 30;
constexpr sys_days kFirstDay = 100y / January / 1;
constexpr sys_days kLastDay = 9999y / December / 31;
constexpr double kSecondsInDay = seconds(days(1)).count();

} // namespace

BOOL VariantTimeToSystemTime(DATE date, SYSTEMTIME* time) {
    const double whole = std::trunc(date);
    if (!(whole >= (kFirstDay - kEpoch).count() && whole <= (kLastDay - kEpoch).count()))
        return FALSE;
    const sys_seconds moment =
        kEpoch + days(std::lround(whole)) + seconds(std::lround(std::abs(date - whole) * kSecondsInDay));
    const sys_days midnight = floor<days>(moment);
    const year_month_day calendar(midnight);
    const hh_mm_ss clock(moment - midnight);
    *time = {.wYear = WORD(int(calendar.year())),
             .wMonth = WORD(unsigned(calendar.month())),
             .wDayOfWeek = WORD(weekday(midnight).c_encoding()),
             .wDay = WORD(unsigned(calendar.day())),
             .wHour = WORD(clock.hours().count()),
             .wMinute = WORD(clock.minutes().count()),
             .wSecond = WORD(clock.seconds().count())};
    return TRUE;
}

BOOL SystemTimeToVariantTime(const SYSTEMTIME* time, DATE* date) {
    if (time->wMonth > 12 || time->wDay > 31 || time->wHour > 23 || time->wMinute > 59 || time->wSecond > 59)
        return FALSE;
    const year_month_day calendar = year(time->wYear) / time->wMonth / time->wDay;
    if (!calendar.ok() || sys_days(calendar) < kFirstDay || sys_days(calendar) > kLastDay)
        return FALSE;
    const double whole = static_cast<double>((sys_days(calendar) - kEpoch).count());
    const double fraction =
        (hours(time->wHour) + minutes(time->wMinute) + seconds(time->wSecond)).count() / kSecondsInDay;
    *date = whole < 0 ? whole - fraction : whole + fraction;
    return TRUE;
}
