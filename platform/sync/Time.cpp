#include "platform/sync/Time.h"

#include "platform/sync/WallClock.h"

#include <ctime>

void GetLocalTime(SYSTEMTIME* time) {
    const auto now = std::chrono::floor<std::chrono::milliseconds>(GetWallClock());
    const std::time_t seconds = std::chrono::system_clock::to_time_t(now);
    tm local{};
    tzset(); // the user may have moved to another time zone
    localtime_r(&seconds, &local);
    *time = {WORD(local.tm_year + 1900), WORD(local.tm_mon + 1),
             WORD(local.tm_wday),        WORD(local.tm_mday),
             WORD(local.tm_hour),        WORD(local.tm_min),
             WORD(local.tm_sec),         WORD(now.time_since_epoch().count() % 1000)};
}
