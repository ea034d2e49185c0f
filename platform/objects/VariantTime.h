#pragma once

#include "platform/sync/Time.h"

/// Days since 1899-12-30. The fraction is the time of day, also before that date: -1.25 is 1899-12-29 06:00.
using DATE = double;

/// To the nearest second. Both fail outside the years 100 to 9999, the second also for a day or time that does not
/// exist.
BOOL VariantTimeToSystemTime(DATE date, SYSTEMTIME* time);
BOOL SystemTimeToVariantTime(const SYSTEMTIME* time, DATE* date);
