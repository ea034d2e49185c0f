#pragma once

#include "update/settings/LocalTime.h"

namespace UpdateUtil {

/// "2010-03-05T14:07:09", with six more digits after a point when there is a fraction; or "not-a-date-time".
std::wstring FormatTimeStamp(const std::optional<LocalTime>& time);

/// Nothing for any text but a time of that form in the years 1400 to 10000.
std::optional<LocalTime> ParseTimeStamp(const std::wstring& text);

} // namespace UpdateUtil
