#pragma once

#include "print/layout/PagePlacer.h"

#include <span>

/// Equal columns side by side, in pixels.
struct ColumnGrid {
    int count;
    int width;
    int gap;
};

/// Lets the elements run through the columns of as many pages as they need. On the last of these the columns end at
/// nearly the same height.
void PlaceInColumns(PagePlacer& placer, std::span<const PrintElementPtr> elements, const ColumnGrid& grid);
