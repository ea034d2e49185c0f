#pragma once

#include "platform/Types.h"

struct SYSTEMTIME {
    WORD wYear;
    WORD wMonth;     ///< January is 1.
    WORD wDayOfWeek; ///< Sunday is 0.
    WORD wDay;
    WORD wHour;
    WORD wMinute;
    WORD wSecond;
    WORD wMilliseconds;
    bool operator==(const SYSTEMTIME&) const = default;
};

void GetLocalTime(SYSTEMTIME* time);
