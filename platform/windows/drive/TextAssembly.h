#pragma once

#include "platform/drawing/raster/Letters.h"
#include "platform/windows/ScreenContent.h"

namespace Platform {

/// Joins letters into lines by where they stand, and the lines of a paragraph into one text.
std::vector<ShownText> AssembleTexts(std::vector<Letter> letters);

} // namespace Platform
