#pragma once

#include <chrono>
#include <optional>
#include <string>

namespace UpdateUtil {

/// What the machine's clock shows. An empty optional stands for "not a date and time".
using LocalTime = std::chrono::local_time<std::chrono::microseconds>;

enum class UpdatePeriod { Daily, Weekly, Monthly };

/// In whole seconds. It moves with the virtual clock.
LocalTime GetLocalNow();

/// In whole seconds; the start of 1970 when the file cannot be looked at.
LocalTime GetFileModificationTime(const std::wstring& path);

/// True after 24 or 168 hours, or from the 5th day of another month; also without a time, and for one in the future.
bool IsPeriodElapsed(const std::optional<LocalTime>& since, UpdatePeriod period);

} // namespace UpdateUtil
