#pragma once

#include "update/settings/LocalTime.h"

// Whether it is time for something, by the user's settings as they are now. Any thread may ask.

namespace UpdateUtil::RegistryHelper {

/// The user's period has passed since the last update.
bool IsUpdateDue();
bool IsAutoInstallDue();

/// An update that was stopped or has failed then is not to begin again by itself.
bool IsResting(const std::optional<LocalTime>& since);

/// What the user may have missed then comes again on another day.
bool IsNoticeDue(const std::optional<LocalTime>& missed);

/// A week has passed since statistics were sent.
bool IsStatDispatchDue();

/// The list of packages is missing, or older than a week; with automatic installation, than the user's period.
bool IsServerCheckDue();

/// A check is to start by itself: for the list's age, or for an automatic installation.
bool IsUpdateCheckDue();

} // namespace UpdateUtil::RegistryHelper
