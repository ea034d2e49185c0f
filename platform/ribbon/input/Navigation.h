#pragma once

#include "platform/ribbon/CXTPControl.h"

#include <span>

namespace Platform::Ribbon {

/// The keyboard may stop at it.
bool CanSelect(const CXTPControl& control);

/// The candidate that an arrow key leads to: the nearest in that direction, and for Left and Right at the same height.
/// Null when there is none.
CXTPControl* FindNeighbour(const CXTPControl& from, std::span<CXTPControl* const> candidates, UINT arrowKey);

} // namespace Platform::Ribbon
