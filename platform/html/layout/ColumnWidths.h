#pragma once

#include <optional>
#include <vector>

#include <litehtml/litehtml.h>

namespace Platform::Html {

/// What the columns of a table ask for, to stand in for the written widths during one layout.
using ColumnWidths = std::vector<litehtml::css_length>;

void SwapColumnWidths(litehtml::table_grid& grid, ColumnWidths& widths);

ColumnWidths WithoutPercentages(litehtml::table_grid& grid);

/// For a table that has been laid out wider than its content. The library gives all spare room to the columns that
/// could wrap, or else to the last; here those without a width share it in proportion to their content.
/// Nothing when there is none to share.
std::optional<ColumnWidths> WithSpareRoomShared(litehtml::table_grid& grid);

} // namespace Platform::Html
