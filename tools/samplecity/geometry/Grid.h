#pragma once

#include "tools/samplecity/geometry/Path.h"

#include <algorithm>
#include <unordered_map>

namespace SampleCity {

/// Finds the things near a place.
template <class T>
class Grid {
public:
    explicit Grid(double cellSize) : m_cellSize(cellSize) {}

    /// Adds a thing that lies within `margin` of the segment from `a` to `b`.
    void Add(const T& item, Vec a, Vec b, double margin = 0) {
        const Vec low{std::min(a.x, b.x) - margin, std::min(a.y, b.y) - margin};
        const Vec high{std::max(a.x, b.x) + margin, std::max(a.y, b.y) + margin};
        ForCells(low, high, [&](std::uint64_t cell) { m_cells[cell].push_back(item); });
    }

    void Add(const T& item, Vec place) { Add(item, place, place); }

    /// Visits all things within `radius`, and some beyond. One that spans several cells may come several times.
    void Visit(Vec centre, double radius, auto&& visit) const {
        ForCells(centre - Vec{radius, radius}, centre + Vec{radius, radius}, [&](std::uint64_t cell) {
            if (const auto found = m_cells.find(cell); found != m_cells.end())
                std::ranges::for_each(found->second, visit);
        });
    }

private:
    std::int32_t CellOf(double coordinate) const {
        return static_cast<std::int32_t>(std::floor(coordinate / m_cellSize));
    }

    void ForCells(Vec low, Vec high, auto&& visit) const {
        for (std::int32_t row = CellOf(low.y), lastRow = CellOf(high.y); row <= lastRow; ++row) {
            for (std::int32_t column = CellOf(low.x), lastColumn = CellOf(high.x); column <= lastColumn; ++column)
                visit(static_cast<std::uint64_t>(row) << 32 | static_cast<std::uint32_t>(column));
        }
    }

    double m_cellSize;
    std::unordered_map<std::uint64_t, std::vector<T>> m_cells;
};

} // namespace SampleCity
