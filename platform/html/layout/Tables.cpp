#include "platform/html/layout/Tables.h"

#include "platform/html/layout/Blocks.h"
#include "platform/html/layout/Columns.h"

#include <algorithm>
#include <span>

namespace Platform::Html {
namespace {

struct Row {
    float height = 0;
    float percent = 0;
    bool isFixed = false;
    float baseline = 0; ///< Of the cells that are aligned by it.
};

/// Who takes height beyond what the rows need, and in which proportion: the first of these that is not 0 for all rows.
constexpr float (*kSpareWeights[])(const Row&) = {
    [](const Row& row) { return row.isFixed || row.percent > 0 ? 0 : row.height; },
    [](const Row& row) { return row.isFixed || row.percent > 0 ? 0 : 1.0f; },
    [](const Row& row) { return row.height; },
    [](const Row&) { return 1.0f; },
};

float Sum(std::span<const Row> rows, const auto& measure) {
    float sum = 0;
    for (const Row& row : rows)
        sum += std::invoke(measure, row);
    return sum;
}

/// Adds up to `spare` to the rows, by weight.
void Grow(std::span<Row> rows, float spare, const auto& weightOf) {
    const float weights = Sum(rows, weightOf);
    if (spare <= 0 || weights <= 0)
        return;
    for (Row& row : rows)
        row.height += spare * weightOf(row) / weights;
}

/// Rows that ask for a percentage are served first.
void GrowTo(std::span<Row> rows, float total) {
    const auto spare = [&] { return total - Sum(rows, &Row::height); };
    const auto lackOf = [&](const Row& row) { return std::max(0.0f, row.percent * total / 100 - row.height); };
    Grow(rows, std::min(spare(), Sum(rows, lackOf)), lackOf);

    const auto* weightOf = std::ranges::find_if(kSpareWeights, [&](auto weight) { return Sum(rows, weight) > 0; });
    if (!rows.empty())
        Grow(rows, spare(), *weightOf);
}

void NoteHeight(Row& row, const Length& height) {
    row.isFixed |= height.IsPx();
    row.percent = std::max(row.percent, height.IsPercent() ? height.value : 0);
}

bool IsAlignedByBaseline(const Box& cell) {
    const VerticalAlign align = cell.style->verticalAlign;
    return cell.firstBaseline && align != VerticalAlign::Top && align != VerticalAlign::Middle &&
           align != VerticalAlign::Bottom;
}

bool HoldsPercentHeight(const Box& cell) {
    return std::ranges::any_of(cell.items, [](const Item& item) {
        const Style& style = *item.box->style;
        return item.kind >= Item::Kind::Atom &&
               (style.height.IsPercent() || style.minHeight.IsPercent() || style.maxHeight.IsPercent());
    });
}

class TableLayout {
public:
    TableLayout(Context& context, Box& table, const Space& space)
        : m_context(context), m_table(table), m_grid(*table.grid), m_space(space),
          m_givenHeight(GivenHeight(table, space)), m_rowSpacing(CellSpacing(table, true)), m_rows(m_grid.rows.size()) {
    }

    void Run(float room) {
        SizeColumns(room);
        const float top = PlaceCaptions();
        for (const Grid::Cell& cell : m_grid.cells)
            MeasureCell(cell);
        SizeRows();
        FillHeight();
        m_table.height = Checked(PlaceRows(top) + m_table.edges.RimHeight());
        if (m_rows.empty())
            m_table.height = std::max(m_table.height, m_givenHeight.value_or(0));
        for (const Grid::Cell& cell : m_grid.cells)
            PlaceCell(cell);
        PlaceGroups();
        NoteBaseline();
    }

private:
    void SizeColumns(float room) {
        const Columns columns(m_context, m_table);
        const Edges& edges = m_table.edges;
        const Widths content = columns.ContentWidths();
        const float liked = std::max(content.most, columns.WidthForPercentages()) + edges.RimWidth();
        const float width = GivenWidth(m_context, m_table, edges, m_space.width)
                                .value_or(std::min(liked, room - edges.margin.Horizontal()));
        m_table.width = Checked(
            std::max(LimitedWidth(m_context, m_table, edges, m_space.width, width), content.least + edges.RimWidth()));

        const float spacing = CellSpacing(m_table, false);
        m_columnStarts = {spacing};
        for (const float share : columns.Share(InnerWidth(m_table)))
            m_columnStarts.push_back(m_columnStarts.back() + share + spacing);
    }

    void SpanColumns(Box& box, std::size_t first, std::size_t count) const {
        box.x = m_columnStarts[first];
        box.width = std::max(0.0f, m_columnStarts[first + count] - CellSpacing(m_table, false) - box.x);
    }

    /// Returns where they end.
    float PlaceCaptions() {
        float top = 0;
        for (Box* part : m_table.parts) {
            if (part->kind != Box::Kind::Block)
                continue;
            LayOutIndependent(m_context, *part, {InnerWidth(m_table)}, InnerWidth(m_table), false);
            part->x = part->edges.margin.left;
            part->y = top + part->edges.margin.top;
            top += part->OuterHeight();
        }
        return top;
    }

    /// Whether percentages inside the cell refer to the height that its rows will have.
    bool OffersHeight(const Box& cell) const { return m_givenHeight || cell.style->height.IsPx(); }

    void MeasureCell(const Grid::Cell& cell) {
        Box& box = *cell.box;
        box.edges = EdgesOf(box, InnerWidth(m_table));
        SpanColumns(box, cell.column, cell.columnCount);
        LayOutContent(m_context, box, {InnerWidth(box), std::nullopt, OffersHeight(box)});

        const float rim = box.edges.RimHeight();
        box.height = std::max(box.contentHeight + rim, WithRim(box, box.style->height.OrZero(0), rim));
        if (IsAlignedByBaseline(box))
            m_rows[cell.row].baseline = std::max(m_rows[cell.row].baseline, *box.firstBaseline);
    }

    float NeededHeight(const Grid::Cell& cell) const {
        const Box& box = *cell.box;
        const float drop = IsAlignedByBaseline(box) ? m_rows[cell.row].baseline - *box.firstBaseline : 0;
        return std::max(box.height, drop + box.contentHeight + box.edges.RimHeight());
    }

    void SizeRows() {
        for (std::size_t index = 0; index < m_rows.size(); ++index) {
            m_rows[index].height = m_grid.rows[index]->style->height.OrZero(0);
            NoteHeight(m_rows[index], m_grid.rows[index]->style->height);
        }
        std::vector<Grid::Cell> spanning;
        for (const Grid::Cell& cell : m_grid.cells) {
            if (cell.rowCount > 1) {
                spanning.push_back(cell);
                continue;
            }
            m_rows[cell.row].height = std::max(m_rows[cell.row].height, NeededHeight(cell));
            NoteHeight(m_rows[cell.row], cell.box->style->height);
        }

        std::ranges::stable_sort(spanning, {}, &Grid::Cell::rowCount);
        for (const Grid::Cell& cell : spanning) {
            m_context.Spend(cell.rowCount);
            GrowTo(std::span(m_rows).subspan(cell.row, cell.rowCount),
                   NeededHeight(cell) - m_rowSpacing * (cell.rowCount - 1));
        }
    }

    /// The head and the foot keep their heights.
    void FillHeight() {
        for (std::size_t index = 0; index < m_rows.size(); ++index) {
            const Node& group = *m_grid.rows[index]->parent->node;
            m_rows[index].isFixed |= group.Is("thead") || group.Is("tfoot");
        }
        const float height = m_givenHeight.value_or(LimitedHeight(m_table, m_space, 0));
        GrowTo(m_rows, height - m_table.edges.RimHeight() - m_rowSpacing * (m_rows.size() + 1));
    }

    /// Returns where the table's content ends.
    float PlaceRows(float top) {
        m_context.Spend(m_rows.size());
        top += m_rowSpacing;
        for (std::size_t index = 0; index < m_rows.size(); ++index) {
            Box& row = *m_grid.rows[index];
            SpanColumns(row, 0, m_grid.columnCount);
            row.y = top;
            row.height = m_rows[index].height;
            top += row.height + m_rowSpacing;
        }
        return top;
    }

    void PlaceCell(const Grid::Cell& cell) {
        Box& box = *cell.box;
        const Box& lastRow = *m_grid.rows[cell.row + cell.rowCount - 1];
        box.y = m_grid.rows[cell.row]->y;
        box.height = lastRow.y + lastRow.height - box.y;
        if (OffersHeight(box) && HoldsPercentHeight(box))
            LayOutContent(m_context, box, SpaceInside(box, m_space, box.height));

        const float spare = std::max(0.0f, box.height - box.edges.RimHeight() - box.contentHeight);
        const VerticalAlign align = box.style->verticalAlign;
        if (IsAlignedByBaseline(box))
            box.contentShift = std::max(0.0f, m_rows[cell.row].baseline - *box.firstBaseline);
        else
            box.contentShift = align == VerticalAlign::Middle ? spare / 2 : align == VerticalAlign::Bottom ? spare : 0;
    }

    void PlaceGroups() {
        for (Box* group : m_table.parts) {
            if (group->kind != Box::Kind::RowGroup || group->parts.empty())
                continue;
            SpanColumns(*group, 0, m_grid.columnCount);
            group->y = group->parts.front()->y;
            group->height = group->parts.back()->y + group->parts.back()->height - group->y;
        }
    }

    /// That of the first row, or else the end of the content of its first cell.
    void NoteBaseline() {
        if (m_grid.cells.empty())
            return;
        const Box& cell = *m_grid.cells.front().box;
        const float inRow =
            m_rows.front().baseline > 0 ? m_rows.front().baseline : cell.height - cell.edges.RimBottom();
        m_table.firstBaseline = m_table.edges.RimTop() + cell.y + inRow;
    }

    Context& m_context;
    Box& m_table;
    const Grid& m_grid;
    const Space& m_space;
    const std::optional<float> m_givenHeight;
    const float m_rowSpacing;
    std::vector<Row> m_rows;
    std::vector<float> m_columnStarts; ///< And where one more column would start.
};

} // namespace

void LayOutTable(Context& context, Box& table, const Space& space, float room) {
    TableLayout(context, table, space).Run(room);
}

} // namespace Platform::Html
