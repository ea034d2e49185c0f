#include "platform/drawing/fonts/Outlines.h"

#include "platform/Rect.h"
#include "platform/drawing/raster/Blending.h"

#include <cmath>
#include <cstring>

namespace Platform {
namespace {

/// The pixels that lie within `margin` of the segment's box.
RECT BoxAround(OutlinePoint a, OutlinePoint b, float margin) {
    const auto below = [margin](float value) { return static_cast<LONG>(std::floor(value - margin)); };
    const auto above = [margin](float value) { return static_cast<LONG>(std::ceil(value + margin)); };
    return {below(std::min(a.x, b.x)), below(std::min(a.y, b.y)), above(std::max(a.x, b.x)), above(std::max(a.y, b.y))};
}

/// A number for each pixel around an outline.
class Grid {
public:
    Grid(const std::vector<Contour>& contours, float margin, float initial) {
        OutlinePoint min = contours.front().front();
        OutlinePoint max = min;
        for (const Contour& contour : contours) {
            for (const OutlinePoint point : contour) {
                min = {std::min(min.x, point.x), std::min(min.y, point.y)};
                max = {std::max(max.x, point.x), std::max(max.y, point.y)};
            }
        }
        m_box = BoxAround(min, max, margin);
        m_box.right += -Width(m_box) & (Coverage::kWidthStep - 1);
        m_cells.assign(static_cast<std::size_t>(Width(m_box)) * Height(m_box) + kSpareCells, initial);
    }

    /// A column or two past the right edge means the start of the next row.
    float* At(int x, int y) {
        return &m_cells[static_cast<std::size_t>(y - m_box.top) * Width(m_box) + (x - m_box.left)];
    }

    /// Rows are whole steps of Coverage::kWidthStep; the first column of the one that holds this column.
    int StepStart(int x) const { return x - (x - m_box.left) % Coverage::kWidthStep; }

    /// Asks `share(cell)`, in the order of memory, how much of each pixel is covered, from 0 to 1.
    template <class Share>
    Coverage ToCoverage(Share share) const {
        Coverage coverage{m_box, std::vector<BYTE>(m_cells.size() - kSpareCells)};
        for (const float* cell = m_cells.data(); BYTE & value : coverage.values)
            value = static_cast<BYTE>(std::clamp(share(*cell++), 0.0f, 1.0f) * kOpaque + 0.5f);
        return coverage;
    }

private:
    static constexpr std::size_t kSpareCells = 2;

    RECT m_box;
    std::vector<float> m_cells;
};

template <class Visit>
void ForEachSegment(const std::vector<Contour>& contours, Visit visit) {
    for (const Contour& contour : contours) {
        for (std::size_t i = 1; i < contour.size(); ++i)
            visit(contour[i - 1], contour[i]);
    }
}

/// Notes how the covered area changes from each pixel of a row to the next, for an edge of this signed height.
void AddEdgeInRow(Grid& grid, int y, float left, float right, float height) {
    const int first = static_cast<int>(std::floor(left));
    float* cell = grid.At(first, y);
    for (int x = first; x == first || x < right; ++x, ++cell) {
        const float from = std::max<float>(left, x);
        const float to = std::min<float>(right, x + 1);
        const float share = right > left ? height * (to - from) / (right - left) : height;
        const float spill = share * ((from + to) / 2 - x);
        cell[0] += share - spill;
        cell[1] += spill;
    }
}

void AddEdge(Grid& grid, OutlinePoint from, OutlinePoint to) {
    if (from.y == to.y)
        return;
    const float top = std::min(from.y, to.y);
    const float bottom = std::max(from.y, to.y);
    const auto xAt = [&](float y) {
        const float x = from.x + (to.x - from.x) * (y - from.y) / (to.y - from.y);
        return std::clamp(x, std::min(from.x, to.x), std::max(from.x, to.x));
    };
    for (int y = static_cast<int>(std::floor(top)); y < bottom; ++y) {
        const float upper = std::max<float>(top, y);
        const float lower = std::min<float>(bottom, y + 1);
        const auto [left, right] = std::minmax({xAt(upper), xAt(lower)});
        AddEdgeInRow(grid, y, left, right, from.y < to.y ? lower - upper : upper - lower);
    }
}

using Cells = float __attribute__((vector_size(Coverage::kWidthStep * sizeof(float))));

/// Lowers each cell near the segment to the squared distance of its pixel's centre.
void NoteDistances(Grid& grid, OutlinePoint from, OutlinePoint to, float radius) {
    const RECT box = BoxAround(from, to, radius);
    const OutlinePoint delta{to.x - from.x, to.y - from.y};
    const float squaredLength = delta.x * delta.x + delta.y * delta.y;
    const float scale = squaredLength > 0 ? 1 / squaredLength : 0;
    for (int x = grid.StepStart(box.left); x < box.right; x += Coverage::kWidthStep) {
        const Cells centreX = Cells{0.5f, 1.5f, 2.5f, 3.5f} + static_cast<float>(x) - from.x;
        for (int y = box.top; y < box.bottom; ++y) {
            const float centreY = y + 0.5f - from.y;
            Cells along = (centreX * delta.x + centreY * delta.y) * scale;
            along = along > 0 ? along : 0;
            along = along < 1 ? along : 1;
            const Cells awayX = centreX - along * delta.x, awayY = centreY - along * delta.y;
            const Cells squared = awayX * awayX + awayY * awayY;
            Cells cells;
            std::memcpy(&cells, grid.At(x, y), sizeof cells);
            cells = squared < cells ? squared : cells;
            std::memcpy(grid.At(x, y), &cells, sizeof cells);
        }
    }
}

} // namespace

Coverage FillOutline(const std::vector<Contour>& contours) {
    if (contours.empty())
        return {};
    Grid changes(contours, 0, 0);
    ForEachSegment(contours, [&](OutlinePoint from, OutlinePoint to) { AddEdge(changes, from, to); });
    return changes.ToCoverage([area = 0.0f](float change) mutable { return std::abs(area += change); });
}

Coverage StrokeOutline(const std::vector<Contour>& contours, int width) {
    if (contours.empty())
        return {};
    const float radius = width / 2.0f;
    const float reach = radius + 0.5f;
    Grid distances(contours, radius, reach * reach);
    ForEachSegment(contours, [&](OutlinePoint from, OutlinePoint to) { NoteDistances(distances, from, to, radius); });
    return distances.ToCoverage([reach](float squaredDistance) { return reach - std::sqrt(squaredDistance); });
}

} // namespace Platform
