#include "directory/grid/GridRows.h"

#include <algorithm>
#include <unordered_map>

namespace {

int WithLine(int height) {
    return height > 0 ? height + GridRows::kLineHeight : 0;
}

} // namespace

std::vector<int> GridRows::Set(const CellControllers& controllers) {
    std::vector<ComPtr<DirectoryViewCell>> leaving = std::exchange(m_cells, {});
    std::unordered_map<DirectoryViewCell::Controller*, std::size_t> oldRows;
    for (std::size_t row = 0; row < leaving.size(); ++row)
        oldRows.emplace(leaving[row]->GetController().Get(), row);

    std::vector<int> newRows(leaving.size(), -1);
    std::vector<ComPtr<DirectoryViewCell>> coming;
    for (const auto& controller : controllers) {
        if (const auto old = oldRows.extract(controller.Get())) {
            newRows[old.mapped()] = GetRowCount();
            m_cells.push_back(std::move(leaving[old.mapped()]));
        } else {
            m_cells.push_back(coming.emplace_back(MakeObject<DirectoryViewCell>(controller)));
        }
    }

    int afterLastKept = 0;
    for (int& row : newRows) {
        if (row >= 0)
            afterLastKept = row + 1;
        else
            row = std::min(afterLastKept, GetRowCount() - 1);
    }

    // Only now, for a controller may call back into the grid, even to set other rows.
    for (const auto& cell : leaving)
        if (cell)
            cell->Detach();
    for (const auto& cell : coming)
        cell->Attach(m_host);
    return newRows;
}

void GridRows::Update() {
    for (const auto& cell : std::vector(m_cells))
        cell->Update();
}

ComPtr<DirectoryViewCell> GridRows::GetCell(int row) const {
    return HasRow(row) ? m_cells[row] : nullptr;
}

int GridRows::FindRow(const DirectoryViewCell* cell) const {
    const auto found = std::ranges::find(m_cells, cell, &ComPtr<DirectoryViewCell>::Get);
    return found == m_cells.end() ? -1 : static_cast<int>(found - m_cells.begin());
}

int GridRows::FindShownRow(int row, int step) {
    for (; HasRow(row); row += step)
        if (MeasureRow(row) > 0)
            return row;
    return -1;
}

void GridRows::KeepDocuments(int first, int last) {
    for (int row = 0; row < GetRowCount(); ++row)
        if (row < first || row > last)
            m_cells[row]->DropDocument();
}

int GridRows::MeasureRow(int row) {
    const auto cell = GetCell(row);
    return cell ? WithLine(cell->Measure(m_width)) : 0;
}

std::optional<int> GridRows::GetLastHeight(int row) const {
    const auto height = HasRow(row) ? m_cells[row]->GetLastHeight() : std::nullopt;
    return height ? std::optional(WithLine(*height)) : std::nullopt;
}
