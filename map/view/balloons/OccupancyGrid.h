#pragma once

#include "platform/Types.h"

#include <optional>
#include <vector>

namespace jqMap {

/// Which parts of the window are taken, in cells of 5 by 5 pixels. A rectangle covers the cells of all its edges, the
/// right and the bottom one too.
class OccupancyGrid {
public:
    /// Frees everything. The origin is any pixel at which cells meet.
    void Reset(SIZE window, POINT origin);
    /// Also true when the rectangle's middle lies outside the window.
    bool Collides(const RECT& rect) const;
    /// Does nothing when the rectangle's middle lies outside the window.
    void Mark(const RECT& rect);

private:
    /// Those within the grid, without the right and the bottom one; nothing when the middle is outside.
    std::optional<RECT> CellsOf(const RECT& rect) const;

    POINT m_shift{}; ///< of the window's corner within the first cell
    int m_columns = 0;
    int m_rows = 0;
    std::vector<BYTE> m_cells; ///< row by row
};

} // namespace jqMap
