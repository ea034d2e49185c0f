#include "update/settings/LocalTime.h"

#include "platform/files/Paths.h"
#include "platform/sync/WallClock.h"

namespace UpdateUtil {

using namespace std::chrono;

namespace {

/// The month's issues are out by then.
constexpr day kFirstDayOfMonthlyUpdate{5};

LocalTime ToLocalTime(std::time_t time) {
    std::tm fields{};
    localtime_r(&time, &fields);
    return LocalTime(seconds(time + fields.tm_gmtoff));
}

bool IsMonthElapsed(LocalTime since, LocalTime now) {
    const year_month_day then(floor<days>(since));
    const year_month_day today(floor<days>(now));
    return then.year() / then.month() != today.year() / today.month() && today.day() >= kFirstDayOfMonthlyUpdate;
}

} // namespace

LocalTime GetLocalNow() {
    return ToLocalTime(GetWallClockSeconds());
}

LocalTime GetFileModificationTime(const std::wstring& path) {
    std::error_code error;
    const auto written = std::filesystem::last_write_time(Platform::NativePath(path), error);
    return ToLocalTime(error ? 0 : system_clock::to_time_t(file_clock::to_sys(written)));
}

bool IsPeriodElapsed(const std::optional<LocalTime>& since, UpdatePeriod period) {
    const LocalTime now = GetLocalNow();
    if (!since || now < *since)
        return true;

    switch (period) {
    case UpdatePeriod::Daily: return now >= *since + days(1);
    case UpdatePeriod::Weekly: return now >= *since + weeks(1);
    case UpdatePeriod::Monthly: return IsMonthElapsed(*since, now);
    }
    return false;
}

} // namespace UpdateUtil
