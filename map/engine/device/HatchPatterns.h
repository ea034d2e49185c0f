#pragma once

#include "platform/Types.h"

namespace jqMap {

/// The built-in patterns of areas are numbered from 1.
constexpr int kHatchPatternCount = 45;

/// Paints the pattern in a context's text colour on its background colour. The caller deletes it.
HBRUSH CreateHatchPatternBrush(int number);

} // namespace jqMap
