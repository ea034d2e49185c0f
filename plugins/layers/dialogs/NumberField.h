#pragma once

#include "platform/Types.h"

namespace LumoLayer {

/// The number in a field that takes only digits; 0 for an empty one.
int NumberIn(HWND field);

/// Replaces a number outside the limits by the nearer one. What the user types next replaces the lowest. True when the
/// field has changed, which has been told to its parent.
bool KeepWithin(HWND field, int lowest, int highest);

} // namespace LumoLayer
