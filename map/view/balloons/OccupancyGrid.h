#pragma once

#include "platform/Types.h"

#include <vector>

namespace jqMap {

/// Which parts of an area are taken, in cells of 5 by 5 pixels. A rectangle covers the cells of all its edges, the
/// right and the bottom one too.
class OccupancyGrid {
public:
    /// Frees everything. The origin is any pixel at which cells meet.
    void Reset(const RECT& area, POINT origin);
    // What lies outside the area is always free.
    bool Collides(const RECT& rect) const;
    void Mark(const RECT& rect);

private:
    /// Those within the grid, without the right and the bottom one.
    RECT CellsOf(const RECT& rect) const;

    POINT m_corner{}; ///< of the first cell
    int m_columns = 0;
    int m_rows = 0;
    std::vector<BYTE> m_cells; ///< row by row
};

} // namespace jqMap
