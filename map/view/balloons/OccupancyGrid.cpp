#include "map/view/balloons/OccupancyGrid.h"

#include "platform/Rect.h"

namespace jqMap {
namespace {

constexpr int kCellSize = 5;
constexpr BYTE kFree = 0, kTaken = 1;

} // namespace

void OccupancyGrid::Reset(SIZE window, POINT origin) {
    m_shift = {(kCellSize - origin.x % kCellSize) % kCellSize, (kCellSize - origin.y % kCellSize) % kCellSize};
    m_columns = (std::max(window.cx, 0) + m_shift.x) / kCellSize + 1;
    m_rows = (std::max(window.cy, 0) + m_shift.y) / kCellSize + 1;
    m_cells.assign(std::size_t(m_columns) * m_rows, kFree);
}

std::optional<RECT> OccupancyGrid::CellsOf(const RECT& rect) const {
    const POINT first{(rect.left + m_shift.x) / kCellSize, (rect.top + m_shift.y) / kCellSize};
    const POINT last{(rect.right + m_shift.x) / kCellSize, (rect.bottom + m_shift.y) / kCellSize};
    const POINT middle{(first.x + last.x) / 2, (first.y + last.y) / 2};
    if (middle.x < 0 || middle.y < 0 || middle.x > m_columns || middle.y > m_rows)
        return std::nullopt;
    RECT cells{first.x, first.y, last.x + 1, last.y + 1};
    const RECT all{0, 0, m_columns, m_rows};
    IntersectRect(&cells, &cells, &all);
    return cells;
}

bool OccupancyGrid::Collides(const RECT& rect) const {
    const auto cells = CellsOf(rect);
    if (!cells)
        return true;
    for (int row = cells->top; row < cells->bottom; ++row) {
        const auto start = m_cells.begin() + row * m_columns;
        if (std::find(start + cells->left, start + cells->right, kTaken) != start + cells->right)
            return true;
    }
    return false;
}

void OccupancyGrid::Mark(const RECT& rect) {
    const RECT cells = CellsOf(rect).value_or(RECT{});
    for (int row = cells.top; row < cells.bottom; ++row)
        std::fill_n(m_cells.begin() + row * m_columns + cells.left, Width(cells), kTaken);
}

} // namespace jqMap
