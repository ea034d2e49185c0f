#include "map/view/balloons/OccupancyGrid.h"

#include "platform/Rect.h"

namespace jqMap {
namespace {

constexpr int kCellSize = 5;
constexpr BYTE kFree = 0, kTaken = 1;

} // namespace

void OccupancyGrid::Reset(const RECT& area, POINT origin) {
    const auto cellStart = [](LONG pixel, LONG origin) {
        const LONG rest = (pixel - origin) % kCellSize;
        return pixel - (rest < 0 ? rest + kCellSize : rest);
    };
    m_corner = {cellStart(area.left, origin.x), cellStart(area.top, origin.y)};
    m_columns = (std::max(area.right, area.left) - m_corner.x) / kCellSize + 1;
    m_rows = (std::max(area.bottom, area.top) - m_corner.y) / kCellSize + 1;
    m_cells.assign(std::size_t(m_columns) * m_rows, kFree);
}

RECT OccupancyGrid::CellsOf(const RECT& rect) const {
    const auto cell = [](LONG distance) { return distance >= 0 ? distance / kCellSize : -1; };
    RECT cells{cell(rect.left - m_corner.x), cell(rect.top - m_corner.y), cell(rect.right - m_corner.x) + 1,
               cell(rect.bottom - m_corner.y) + 1};
    const RECT all{0, 0, m_columns, m_rows};
    IntersectRect(&cells, &cells, &all);
    return cells;
}

bool OccupancyGrid::Collides(const RECT& rect) const {
    const RECT cells = CellsOf(rect);
    for (int row = cells.top; row < cells.bottom; ++row) {
        const auto start = m_cells.begin() + row * m_columns;
        if (std::find(start + cells.left, start + cells.right, kTaken) != start + cells.right)
            return true;
    }
    return false;
}

void OccupancyGrid::Mark(const RECT& rect) {
    const RECT cells = CellsOf(rect);
    for (int row = cells.top; row < cells.bottom; ++row)
        std::fill_n(m_cells.begin() + row * m_columns + cells.left, Width(cells), kTaken);
}

} // namespace jqMap
