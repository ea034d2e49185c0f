#include "map/engine/data/writer/NeighbourhoodOrder.h"

#include <algorithm>
#include <tuple>

namespace jqMap::jqcmp {
namespace {

constexpr std::uint32_t kGridSide = 1 << 16;

std::uint32_t HilbertKey(std::uint32_t x, std::uint32_t y) {
    std::uint32_t key = 0;
    for (std::uint32_t half = kGridSide / 2; half > 0; half /= 2) {
        const bool right = x & half;
        const bool upper = y & half;
        key = key * 4 + (right ? 3 - upper : upper);
        if (!upper)
            std::tie(x, y) = right ? std::pair(~y, ~x) : std::pair(y, x);
    }
    return key;
}

} // namespace

std::vector<std::size_t> NeighbourhoodOrder(std::span<const GeoRect> rects) {
    GeoRect extent;
    for (const GeoRect& rect : rects)
        extent = Union(extent, rect);
    const std::int64_t cellSide = std::max(extent.SpanX(), extent.SpanY()) / kGridSide + 1;
    const auto cell = [cellSide](std::int64_t low, std::int64_t high, std::int64_t origin) {
        return static_cast<std::uint32_t>(((low + high) / 2 - origin) / cellSide);
    };

    std::vector<std::pair<std::uint32_t, std::size_t>> keyed;
    for (const GeoRect& rect : rects)
        keyed.emplace_back(HilbertKey(cell(rect.x1, rect.x2, extent.x1), cell(rect.y1, rect.y2, extent.y1)),
                           keyed.size());
    std::ranges::sort(keyed);

    std::vector<std::size_t> order;
    for (const auto& [key, index] : keyed)
        order.push_back(index);
    return order;
}

} // namespace jqMap::jqcmp
