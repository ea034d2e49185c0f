#include "directory/grid/RowViewport.h"

#include <algorithm>
#include <cstdint>

namespace {

constexpr int kUsualRowHeight = 40;

} // namespace

std::vector<RowViewport::Place> RowViewport::Arrange(int rowInUse) {
    m_anchor.row = std::clamp(m_anchor.row, 0, std::max(m_rows.GetRowCount() - 1, 0));
    FollowTopRow(rowInUse);
    return Fill();
}

void RowViewport::FollowTopRow(int rowInUse) {
    if (m_anchor.offset == 0)
        return;

    const std::optional<int> before = m_rows.GetLastHeight(m_anchor.row);
    const int height = m_rows.MeasureRow(m_anchor.row);
    if (before && m_anchor.row != rowInUse)
        m_anchor.offset += height - *before;
    else if (m_anchor.offset >= height)
        m_anchor.offset = 0;
}

void RowViewport::ScrollBy(int distance) {
    m_anchor.offset += distance;
    Fill();
}

void RowViewport::ScrollToShare(double share) {
    const int count = m_rows.GetRowCount();
    if (share >= 1 && count > 0) {
        m_anchor = {count - 1, m_rows.MeasureRow(count - 1)};
        Fill();
        return;
    }

    const int estimate = EstimateHeight();
    m_anchor = {0, static_cast<int>(share * std::max(GetExtent().total - m_height, 0))};
    for (; m_anchor.row + 1 < count; ++m_anchor.row) {
        const int height = m_rows.GetLastHeight(m_anchor.row).value_or(estimate);
        if (m_anchor.offset < height)
            break;
        m_anchor.offset -= height;
    }
    Fill();
}

void RowViewport::Reveal(int row) {
    const std::vector<Place> places = Fill();
    const auto place = std::ranges::find(places, row, &Place::row);
    if (place == places.end()) {
        const int height = m_rows.MeasureRow(row);
        m_anchor = {row, row <= m_anchor.row ? 0 : std::min(height - m_height, 0)};
        Fill();
    } else if (place->top > 0 && place->bottom > m_height) {
        ScrollBy(std::min(place->top, place->bottom - m_height));
    } else if (place->top < 0 && place->bottom < m_height) {
        ScrollBy(std::max(place->top, place->bottom - m_height));
    }
}

/// Brings the anchor to the row in which its offset ends.
void RowViewport::Normalise() {
    while (m_anchor.offset < 0 && m_anchor.row > 0)
        m_anchor.offset += m_rows.MeasureRow(--m_anchor.row);
    m_anchor.offset = std::max(m_anchor.offset, 0);

    while (m_anchor.row + 1 < m_rows.GetRowCount()) {
        const int height = m_rows.MeasureRow(m_anchor.row);
        if (m_anchor.offset < height)
            break;
        m_anchor = {m_anchor.row + 1, m_anchor.offset - height};
    }
}

/// Leaves no room below the last row while rows lie above the view.
std::vector<RowViewport::Place> RowViewport::Fill() {
    std::vector<Place> places = PlaceRows();
    const int room = m_height - (places.empty() ? -m_anchor.offset : places.back().bottom);
    if (room <= 0 || (m_anchor.row == 0 && m_anchor.offset == 0))
        return places;

    m_anchor.offset -= room;
    return PlaceRows();
}

std::vector<RowViewport::Place> RowViewport::PlaceRows() {
    Normalise();

    std::vector<Place> places;
    int top = -m_anchor.offset;
    for (int row = m_anchor.row; row < m_rows.GetRowCount() && top < m_height; ++row) {
        const int height = m_rows.MeasureRow(row);
        if (height > 0)
            places.push_back({row, top, top + height});
        top += height;
    }
    return places;
}

RowViewport::Extent RowViewport::GetExtent() const {
    const int estimate = EstimateHeight();
    Extent extent{0, m_anchor.offset};
    for (int row = 0; row < m_rows.GetRowCount(); ++row) {
        const int height = m_rows.GetLastHeight(row).value_or(estimate);
        extent.total += height;
        if (row < m_anchor.row)
            extent.position += height;
    }
    return extent;
}

int RowViewport::EstimateHeight() const {
    std::int64_t sum = 0;
    int count = 0;
    for (int row = 0; row < m_rows.GetRowCount(); ++row) {
        if (const int height = m_rows.GetLastHeight(row).value_or(0)) {
            sum += height;
            ++count;
        }
    }
    return count ? static_cast<int>(sum / count) : kUsualRowHeight;
}
