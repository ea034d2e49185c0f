#pragma once

#include "platform/windows/ScreenContent.h"

#include <functional>

namespace Platform {

// Both post their questions to the windows' threads, and call `settle` to let those answer. A thread that waits for
// something else than messages says nothing.

/// The uppermost first.
std::vector<ShownWindow> ReadShownWindows(const std::function<void()>& settle);

/// Of the uppermost window that shows a plane.
std::optional<ShownPlane> ReadShownPlane(POINT point, const std::function<void()>& settle);

} // namespace Platform
