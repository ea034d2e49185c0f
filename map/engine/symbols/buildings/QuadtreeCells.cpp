#include "map/engine/symbols/buildings/QuadtreeCells.h"

#include <algorithm>
#include <array>
#include <bit>

namespace jqMap {

namespace {

constexpr int kFinestBit = 5;
constexpr int kBits = 32;
constexpr std::uint32_t kWithinFinestCell = (1u << kFinestBit) - 1;

/// What a digit counts at each bit, which is also the number of keys in a cell of that level.
constexpr auto kWeights = [] {
    std::array<std::uint64_t, kBits + 1> weights{};
    weights[kFinestBit] = 1;
    for (int bit = kFinestBit + 1; bit <= kBits; ++bit)
        weights[bit] = weights[bit - 1] * 5;
    return weights;
}();

struct Span {
    std::uint32_t low;
    std::uint32_t high;
};

/// In unsigned numbers that keep the order of the signed ones.
Span SpanOf(int a, int b) {
    constexpr std::uint32_t kSignBit = 0x80000000;
    return {std::uint32_t(std::min(a, b)) ^ kSignBit, std::uint32_t(std::max(a, b)) ^ kSignBit};
}

std::uint64_t DigitValue(std::uint32_t x, std::uint32_t y, int bit) {
    constexpr int kDigits[2][2] = {{1, 4}, {2, 3}};
    return kDigits[x >> bit & 1][y >> bit & 1] * kWeights[bit];
}

/// Adds cells to a cover. Neighbouring cells share most of their way down from the root, which is walked only once.
class CoverBuilder {
public:
    explicit CoverBuilder(CellCover& cover) : m_cover(cover) {}

    void CellRanges(Span x, Span y) {
        const bool wide = x.high - x.low >= y.high - y.low;
        const Span longer = wide ? x : y;
        const Span shorter = wide ? y : x;
        const int longBits = std::bit_width(longer.high - longer.low);
        const int stepBits = std::max<int>(longBits - 2, std::bit_width(shorter.high - shorter.low));
        const std::uint64_t longMask = (std::uint64_t{1} << longBits) - 1;
        if (!wide)
            return AddCell(x.low, y.low, longBits);
        for (std::uint64_t at = x.low & ~longMask; at < (x.high | longMask); at += std::uint64_t{1} << stepBits)
            AddCell(at, y.low, stepBits);
    }

private:
    void AddCell(std::uint32_t x, std::uint32_t y, int lowestBit) {
        const int sharedDownTo = std::max<int>(m_lowestBit, std::bit_width((x ^ m_x) | (y ^ m_y)));
        for (int bit = sharedDownTo - 1; bit >= lowestBit; --bit) {
            m_cover.ancestors.push_back(m_keys[bit + 1]);
            m_keys[bit] = m_keys[bit + 1] + DigitValue(x, y, bit);
        }
        m_cover.ranges.push_back({m_keys[lowestBit], m_keys[lowestBit] + kWeights[lowestBit] - 1});
        m_x = x;
        m_y = y;
        m_lowestBit = lowestBit;
    }

    CellCover& m_cover;
    // The way to the previous cell.
    std::array<std::uint64_t, kBits + 1> m_keys{};
    std::uint32_t m_x = 0;
    std::uint32_t m_y = 0;
    int m_lowestBit = kBits;
};

/// Calls `visit` with the one or two halves, each of which starts or ends at a border of large cells.
template <class Visit>
void ForEachHalf(Span span, Visit visit) {
    const Span whole{span.low & ~kWithinFinestCell, span.high | kWithinFinestCell};
    const std::uint32_t split = SplitPoint(whole.low, whole.high);
    if (split != whole.low)
        visit(Span{whole.low, split - 1});
    visit(Span{split, whole.high});
}

void MergeRanges(std::vector<KeyRange>& ranges) {
    std::ranges::sort(ranges);
    std::size_t last = 0;
    for (const KeyRange range : ranges) {
        if (range.low <= ranges[last].high + 1)
            ranges[last].high = std::max(ranges[last].high, range.high);
        else
            ranges[++last] = range;
    }
    ranges.resize(last + 1);
}

void TidyAncestors(CellCover& cover) {
    std::ranges::sort(cover.ancestors);
    cover.ancestors.erase(std::unique(cover.ancestors.begin(), cover.ancestors.end()), cover.ancestors.end());
    std::erase_if(cover.ancestors, [&](std::uint64_t key) {
        return std::ranges::any_of(cover.ranges,
                                   [key](KeyRange range) { return range.low <= key && key <= range.high; });
    });
}

} // namespace

std::uint64_t CellKey(int xa, int xb, int ya, int yb) {
    const Span x = SpanOf(xa, xb);
    const Span y = SpanOf(ya, yb);
    const int lowestBit = std::bit_width((x.low ^ x.high) | (y.low ^ y.high) | kWithinFinestCell);
    std::uint64_t key = 0;
    for (int bit = lowestBit; bit < kBits; ++bit)
        key += DigitValue(x.low, y.low, bit);
    return key;
}

std::uint32_t SplitPoint(std::uint32_t low, std::uint32_t high) {
    if (low >= high)
        return low;
    const std::uint32_t last = high - 1;
    const std::uint32_t highestDifference = std::bit_floor(low ^ last);
    return highestDifference > kWithinFinestCell ? last & ~(highestDifference - 1) : low;
}

void CoverCells(int xa, int xb, int ya, int yb, CellCover& cover) {
    cover.ancestors.clear();
    cover.ranges.clear();
    CoverBuilder builder(cover);
    ForEachHalf(SpanOf(ya, yb),
                [&](Span y) { ForEachHalf(SpanOf(xa, xb), [&](Span x) { builder.CellRanges(x, y); }); });
    MergeRanges(cover.ranges);
    TidyAncestors(cover);
}

} // namespace jqMap
