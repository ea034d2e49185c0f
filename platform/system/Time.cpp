#include "platform/system/Time.h"

#include <ctime>

void GetLocalTime(SYSTEMTIME* time) {
    timespec now{};
    clock_gettime(CLOCK_REALTIME, &now);
    tm local{};
    localtime_r(&now.tv_sec, &local);
    *time = {WORD(local.tm_year + 1900), WORD(local.tm_mon + 1), WORD(local.tm_wday), WORD(local.tm_mday),
             WORD(local.tm_hour),        WORD(local.tm_min),     WORD(local.tm_sec),  WORD(now.tv_nsec / 1'000'000)};
}
