#pragma once

#include "platform/html/layout/Context.h"

namespace Platform::Html {

/// What a cell or a column asks for.
struct ColumnWish {
    float least = 0;
    float most = 0;
    float percent = 0;
    bool isFixed = false; ///< `most` is a width that the page has given.
};

/// Finds the widths of a table's columns in the way that browsers do.
class Columns {
public:
    Columns(Context& context, Box& table);

    /// With the spacing around the columns.
    Widths ContentWidths() const;

    /// The content width at which columns that ask for a percentage have it without squeezing any other.
    float WidthForPercentages() const;

    /// For a content width that is not below the least one.
    std::vector<float> Share(float width) const;

private:
    void AskAllCells(Context& context, const Grid& grid);
    void AskFirstRow(const Grid& grid);
    void AddSpanning(const Grid::Cell& cell, const ColumnWish& wish);

    std::vector<ColumnWish> m_columns;
    float m_spacing;
    float m_allSpacing;
    float m_captionWidth = 0;
};

/// Between the cells of a table, and around them.
float CellSpacing(const Box& table, bool vertical);

} // namespace Platform::Html
