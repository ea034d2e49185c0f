#pragma once

#include "platform/objects/VariantTime.h"

#include <string>

namespace LumoLayer {

/// The user's time.
DATE Now();

/// "05.06.2008 10:30".
std::wstring DateTimeText(DATE time);
/// "20080605".
std::wstring DayText(DATE time);

} // namespace LumoLayer
