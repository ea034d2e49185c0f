#pragma once

#include <cstdint>
#include <vector>

// A linear quadtree over the whole plane of map coordinates, whose finest cells are 32 units wide. A cell's key has
// one digit from 1 to 4 for each level, in base 5, so a cell comes just before all the cells within it.
namespace jqMap {

struct KeyRange {
    std::uint64_t low;
    std::uint64_t high; ///< included
    auto operator<=>(const KeyRange&) const = default;
};

/// The keys of all rectangles that may meet a given one. Both lists ascend, and no key is in them twice.
struct CellCover {
    std::vector<std::uint64_t> ancestors;
    std::vector<KeyRange> ranges;
};

/// Of the smallest cell that holds the rectangle, whose sides may come in any order.
std::uint64_t CellKey(int xa, int xb, int ya, int yb);

/// Reuses the memory of `cover`.
void CoverCells(int xa, int xb, int ya, int yb, CellCover& cover);

/// The cell border within the interval that is aligned to the greatest power of two; `low` when there is none.
std::uint32_t SplitPoint(std::uint32_t low, std::uint32_t high);

} // namespace jqMap
