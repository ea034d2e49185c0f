#include "platform/html/layout/Columns.h"

#include "platform/html/layout/IntrinsicWidths.h"
#include "platform/html/layout/Sizes.h"

#include <algorithm>
#include <numeric>
#include <span>

namespace Platform::Html {
namespace {

using Wishes = std::span<const ColumnWish>;

constexpr float kWhole = 100;

float Sum(Wishes columns, const auto& measure) {
    float sum = 0;
    for (const ColumnWish& column : columns)
        sum += std::invoke(measure, column);
    return sum;
}

/// A width that is binding is not given up when room is short.
ColumnWish GivenWish(const Length& width, bool isBinding) {
    if (!width.IsPx())
        return {.percent = width.IsPercent() ? width.value : 0};
    return {isBinding ? width.value : 0, width.value, 0, width.value > 0};
}

ColumnWish WishOf(Context& context, Box& cell) {
    const Edges edges = EdgesOf(cell, 0);
    const Widths content = ContentWidths(context, cell);
    const Length& width = cell.style->width;
    const bool isFixed = width.IsPx() && width.value > 0;
    const float most = isFixed ? WithRim(cell, width.value, edges.RimWidth()) : content.most + edges.RimWidth();

    const float least = LimitedWidth(context, cell, edges, std::nullopt, content.least + edges.RimWidth());
    return {least, std::max(least, LimitedWidth(context, cell, edges, std::nullopt, most)),
            width.IsPercent() ? width.value : 0, isFixed};
}

/// A given width holds against content that would merely like more.
void Join(ColumnWish& column, const ColumnWish& cell) {
    if (column.isFixed == cell.isFixed)
        column.most = std::max(column.most, cell.most);
    else if (cell.isFixed)
        column.most = cell.most;
    column.least = std::max(column.least, cell.least);
    column.most = std::max(column.most, column.least);
    column.percent = std::max(column.percent, cell.percent);
    column.isFixed |= cell.isFixed;
}

/// Room is handed out in stages: what every column needs, then percentages, given widths, and all that content likes.
constexpr int kStageCount = 4;

float WidthAtStage(const ColumnWish& column, int stage, float total) {
    if (column.percent > 0)
        return stage == 0 ? column.least : std::max(column.least, column.percent * total / kWhole);
    return stage >= (column.isFixed ? 2 : 3) ? column.most : column.least;
}

/// Who takes the room that is left after the last stage, and in which proportion: the first of these that is not 0
/// for all columns.
constexpr float (*kSpareWeights[])(const ColumnWish&) = {
    [](const ColumnWish& column) { return column.percent == 0 && !column.isFixed ? column.most : 0; },
    [](const ColumnWish& column) { return column.percent == 0 && !column.isFixed ? 1.0f : 0; },
    [](const ColumnWish& column) { return column.percent == 0 ? column.most : 0; },
    [](const ColumnWish& column) { return column.percent; },
    [](const ColumnWish&) { return 1.0f; },
};

/// The widths of a stage, and the rest of `total` shared by weight.
std::vector<float> Grown(Wishes columns, int stage, float total, const auto& weightOf) {
    const auto widthOf = [&](const ColumnWish& column) { return WidthAtStage(column, stage, total); };
    const float rest = std::max(0.0f, total - Sum(columns, widthOf));
    const float weights = Sum(columns, weightOf);
    std::vector<float> widths;
    for (const ColumnWish& column : columns)
        widths.push_back(widthOf(column) + (weights > 0 ? rest * weightOf(column) / weights : 0));
    return widths;
}

std::vector<float> Distribute(Wishes columns, float total) {
    for (int stage = 1; stage < kStageCount; ++stage) {
        if (Sum(columns, [&](const ColumnWish& column) { return WidthAtStage(column, stage, total); }) >= total) {
            return Grown(columns, stage - 1, total, [&](const ColumnWish& column) {
                return WidthAtStage(column, stage, total) - WidthAtStage(column, stage - 1, total);
            });
        }
    }
    const auto* weightOf = std::ranges::find_if(kSpareWeights, [&](auto weight) { return Sum(columns, weight) > 0; });
    return columns.empty() ? std::vector<float>() : Grown(columns, kStageCount - 1, total, *weightOf);
}

/// What a cell's percentage exceeds those of its columns by goes to the columns that have none.
void SharePercentage(std::span<ColumnWish> columns, float percent) {
    const float surplus = percent - Sum(columns, &ColumnWish::percent);
    const float count = Sum(columns, [](const ColumnWish& column) { return column.percent == 0; });
    const float most = Sum(columns, [](const ColumnWish& column) { return column.percent == 0 ? column.most : 0; });
    for (ColumnWish& column : columns) {
        if (surplus > 0 && column.percent == 0)
            column.percent = most > 0 ? surplus * column.most / most : surplus / count;
    }
}

} // namespace

float CellSpacing(const Box& table, bool vertical) {
    const InheritedStyle& style = table.style->text;
    return style.collapsesBorders || table.grid->cells.empty() ? 0 : vertical ? style.rowSpacing : style.columnSpacing;
}

Columns::Columns(Context& context, Box& table)
    : m_columns(table.grid->columnCount), m_spacing(CellSpacing(table, false)),
      m_allSpacing(m_spacing * (m_columns.size() + 1)) {
    const bool isFixed = table.style->hasFixedColumns && !table.style->width.IsAuto();
    std::ranges::transform(table.grid->columnWidths, m_columns.begin(),
                           [&](const Length& width) { return GivenWish(width, isFixed); });
    if (isFixed)
        AskFirstRow(*table.grid);
    else
        AskAllCells(context, *table.grid);

    float percentLeft = kWhole;
    for (ColumnWish& column : m_columns) {
        column.percent = std::min(column.percent, percentLeft);
        percentLeft -= column.percent;
    }
    for (Box* part : table.parts) {
        if (part->kind == Box::Kind::Block)
            m_captionWidth = std::max(m_captionWidth, OuterWidths(context, *part).least);
    }
}

void Columns::AskAllCells(Context& context, const Grid& grid) {
    std::vector<Grid::Cell> spanning;
    for (const Grid::Cell& cell : grid.cells) {
        context.Spend(cell.columnCount);
        if (cell.columnCount > 1)
            spanning.push_back(cell);
        else
            Join(m_columns[cell.column], WishOf(context, *cell.box));
    }
    std::ranges::stable_sort(spanning, {}, &Grid::Cell::columnCount);
    for (const Grid::Cell& cell : spanning)
        AddSpanning(cell, WishOf(context, *cell.box));
}

/// Only for the widths that its cells are given, and only where no <col> gives one.
void Columns::AskFirstRow(const Grid& grid) {
    for (const Grid::Cell& cell : grid.cells) {
        if (cell.row > 0)
            break;
        Length width = cell.box->style->width;
        if (width.IsPx())
            width.value = WithRim(*cell.box, width.value, EdgesOf(*cell.box, 0).RimWidth());
        width.value /= cell.columnCount;
        for (std::size_t column = cell.column; column < cell.column + cell.columnCount; ++column) {
            if (grid.columnWidths[column].IsAuto())
                m_columns[column] = GivenWish(width, true);
        }
    }
}

void Columns::AddSpanning(const Grid::Cell& cell, const ColumnWish& wish) {
    const auto columns = std::span(m_columns).subspan(cell.column, cell.columnCount);
    const float spacing = m_spacing * (cell.columnCount - 1);
    SharePercentage(columns, wish.percent);

    for (const auto measure : {&ColumnWish::least, &ColumnWish::most}) {
        const std::vector<float> widths = Distribute(columns, wish.*measure - spacing);
        for (std::size_t index = 0; index < columns.size(); ++index) {
            ColumnWish& column = columns[index];
            column.*measure = std::max(column.*measure, widths[index]);
            column.most = std::max(column.most, column.least);
        }
    }
}

Widths Columns::ContentWidths() const {
    return {std::max(Sum(m_columns, &ColumnWish::least) + m_allSpacing, m_captionWidth),
            std::max(Sum(m_columns, &ColumnWish::most) + m_allSpacing, m_captionWidth)};
}

float Columns::WidthForPercentages() const {
    const float others = Sum(m_columns, [](const ColumnWish& column) { return column.percent == 0 ? column.most : 0; });
    const float percentLeft = kWhole - Sum(m_columns, &ColumnWish::percent);
    float width = others == 0 ? 0 : percentLeft > 0 ? others * kWhole / percentLeft : kFarthestCoordinate;
    for (const ColumnWish& column : m_columns) {
        if (column.percent > 0)
            width = std::max(width, column.most * kWhole / column.percent);
    }
    return width + m_allSpacing;
}

std::vector<float> Columns::Share(float width) const {
    return Distribute(m_columns, width - m_allSpacing);
}

} // namespace Platform::Html
