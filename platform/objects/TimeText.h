#pragma once

#include "platform/sync/Time.h"

#include <string>

namespace Platform {

/// As the user's locale writes it: "05.03.2012 9:07:00". "Invalid DateTime" for a day or time that does not exist.
std::wstring DateTimeText(const SYSTEMTIME& time);

} // namespace Platform
