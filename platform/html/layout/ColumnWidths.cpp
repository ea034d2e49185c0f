#include "platform/html/layout/ColumnWidths.h"

#include "platform/MulDiv.h"
#include "platform/html/layout/Lengths.h"

namespace Platform::Html {
namespace {

ColumnWidths WrittenWidths(litehtml::table_grid& grid) {
    ColumnWidths widths;
    for (int index = 0; index < grid.cols_count(); ++index)
        widths.push_back(grid.column(index).css_width);
    return widths;
}

} // namespace

void SwapColumnWidths(litehtml::table_grid& grid, ColumnWidths& widths) {
    for (int index = 0; index < grid.cols_count(); ++index)
        std::swap(grid.column(index).css_width, widths[index]);
}

ColumnWidths WithoutPercentages(litehtml::table_grid& grid) {
    ColumnWidths widths = WrittenWidths(grid);
    std::ranges::replace_if(widths, IsPercentage, Automatic());
    return widths;
}

std::optional<ColumnWidths> WithSpareRoomShared(litehtml::table_grid& grid) {
    std::vector<int> sharers;
    int room = 0;
    int content = 0;
    for (int index = 0; index < grid.cols_count(); ++index) {
        if (const litehtml::table_column& column = grid.column(index); column.css_width.is_predefined()) {
            sharers.push_back(index);
            room += column.width;
            content += column.max_width;
        }
    }
    if (sharers.size() < 2 || content <= 0 || room <= content)
        return std::nullopt;

    ColumnWidths widths = WrittenWidths(grid);
    for (const int index : sharers) {
        const int own = grid.column(index).max_width;
        const int share = content > 0 ? MulDiv(room, own, content) : 0;
        widths[index] = Px(share);
        room -= share;
        content -= own;
    }
    return widths;
}

} // namespace Platform::Html
