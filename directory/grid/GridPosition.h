#pragma once

#include "directory/grid/RowViewport.h"

/// How many results a grid shows at first, and adds each time the user asks for more.
constexpr int kCellsInPortion = 300;

/// Where the user is in a list of results.
struct GridPosition {
    RowViewport::Anchor anchor;
    int focusedRow = -1;
    int mostCells = kCellsInPortion;
};
