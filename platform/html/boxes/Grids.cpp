#include "platform/html/boxes/Grids.h"

#include <algorithm>
#include <span>

namespace Platform::Html {
namespace {

std::size_t SpanOf(const Box& cell, std::string_view attribute, std::size_t most) {
    return cell.isMadeUp ? 1 : NumberAttribute(*cell.node, attribute, 1, 1, static_cast<int>(most));
}

/// No cell reaches out of its group of rows.
void AddRows(Grid& grid, std::span<Box* const> rows) {
    const std::size_t end = grid.rows.size() + rows.size();
    std::vector<std::size_t> firstFreeRow;
    for (Box* rowBox : rows) {
        const std::size_t row = grid.rows.size();
        grid.rows.push_back(rowBox);
        std::size_t column = 0;
        for (Box* box : rowBox->parts) {
            while (column < firstFreeRow.size() && firstFreeRow[column] > row)
                ++column;
            const Grid::Cell cell{box, row, SpanOf(*box, "rowspan", end - row), column,
                                  SpanOf(*box, "colspan", kWidestSpan)};
            grid.cells.push_back(cell);
            column += cell.columnCount;
            if (column > kMostColumns)
                throw LayoutTooCostly();
            firstFreeRow.resize(std::max(firstFreeRow.size(), column));
            std::fill_n(&firstFreeRow[cell.column], cell.columnCount, row + cell.rowCount);
        }
    }
}

void KeepUsedColumns(Grid& grid, const std::vector<Length>& widths) {
    std::vector<std::size_t> starts;
    for (const Grid::Cell& cell : grid.cells)
        starts.push_back(cell.column);
    std::ranges::sort(starts);
    starts.erase(std::unique(starts.begin(), starts.end()), starts.end());

    const auto renumbered = [&](std::size_t column) {
        return std::ranges::lower_bound(starts, column) - starts.begin();
    };
    for (Grid::Cell& cell : grid.cells) {
        const std::size_t end = renumbered(cell.column + cell.columnCount);
        cell.column = renumbered(cell.column);
        cell.columnCount = end - cell.column;
    }
    grid.columnCount = starts.size();
    for (const std::size_t column : starts)
        grid.columnWidths.push_back(column < widths.size() ? widths[column] : Length{});
}

/// Each line of the grid is as thick as the thickest border that lies on it.
void ShareBorders(Box& table) {
    const Grid& grid = *table.grid;
    std::vector<Grid::Cell> areas = grid.cells;
    areas.push_back({&table, 0, grid.rows.size(), 0, grid.columnCount});
    for (std::size_t row = 0; row < grid.rows.size(); ++row)
        areas.push_back({grid.rows[row], row, 1, 0, grid.columnCount});

    std::vector<float> across(grid.rows.size() + 1);
    std::vector<float> down(grid.columnCount + 1);
    const auto linesAround = [&](const Grid::Cell& area) {
        return Sides<float*>{&across[area.row], &down[area.column + area.columnCount],
                             &across[area.row + area.rowCount], &down[area.column]};
    };
    for (const Grid::Cell& area : areas) {
        for (int side = 0; side < kSideCount; ++side) {
            float& half = *linesAround(area)[side];
            half = std::max(half, area.box->style->border[side].width / 2.0f);
        }
    }
    for (const Grid::Cell& area : areas) {
        const auto [top, right, bottom, left] = linesAround(area);
        area.box->sharedBorder = {*top, *right, *bottom, *left};
    }
}

} // namespace

void MakeGrid(Box& table, const std::vector<Length>& columnWidths) {
    table.grid = std::make_unique<Grid>();
    const auto isRow = [](const Box* part) { return part->kind == Box::Kind::Row; };
    for (auto part = table.parts.begin(); part != table.parts.end();) {
        if (isRow(*part)) {
            const auto first = std::exchange(part, std::find_if_not(part, table.parts.end(), isRow));
            AddRows(*table.grid, {first, part});
        } else {
            AddRows(*table.grid, (*part++)->parts);
        }
    }
    KeepUsedColumns(*table.grid, columnWidths);
    if (table.style->text.collapsesBorders)
        ShareBorders(table);
}

} // namespace Platform::Html
