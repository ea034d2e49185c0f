#pragma once

#include "directory/DirectoryCollection.h"
#include "directory/grid/DirectoryViewCell.h"
#include "directory/grid/RowViewport.h"

/// The cells that stand in a grid, each with the line below it. They are attached for just as long.
class GridRows final : public RowViewport::IRows {
public:
    static constexpr int kLineHeight = 1;

    explicit GridRows(ICellHost& host) : m_host(host) {}
    ~GridRows() { Set({}); }

    /// A controller that is here already keeps its cell. Gives the new row of each old one; for one that has gone, the
    /// row of what stands in its place.
    std::vector<int> Set(const CellControllers& controllers);
    void SetWidth(int width) { m_width = width; }
    /// Each gets its content anew when it is next measured.
    void Update();

    /// Null, or -1, when there is none.
    ComPtr<DirectoryViewCell> GetCell(int row) const;
    int FindRow(const DirectoryViewCell* cell) const;
    /// The first row from `row` on, in steps of 1 or -1, that is not left out; or -1.
    int FindShownRow(int row, int step);

    /// The rows outside this range drop their documents.
    void KeepDocuments(int first, int last);

    int GetRowCount() const override { return static_cast<int>(m_cells.size()); }
    int MeasureRow(int row) override;
    std::optional<int> GetLastHeight(int row) const override;

private:
    bool HasRow(int row) const { return row >= 0 && row < GetRowCount(); }

    ICellHost& m_host;
    std::vector<ComPtr<DirectoryViewCell>> m_cells;
    int m_width = 0;
};
