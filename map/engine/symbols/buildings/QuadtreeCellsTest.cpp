#include "map/engine/symbols/buildings/QuadtreeCells.h"

#include "map/engine/geometry/GeoRect.h"

#include <gtest/gtest.h>

#include <random>

namespace jqMap {
namespace {

TEST(QuadtreeCells, KnownValues) {
    constexpr std::uint64_t kFiveTo26 = 1490116119384765625;
    EXPECT_EQ(CellKey(31, 0, 0, 31), 3 * kFiveTo26 + (kFiveTo26 - 1) / 4);
    EXPECT_EQ(CellKey(-1, 0, 5, 6), 0u);
    EXPECT_EQ(SplitPoint(0x20, 0x9F), 0x80u);
    EXPECT_EQ(SplitPoint(0x80, 0x9F), 0x80u);

    CellCover cover;
    CoverCells(INT32_MIN, INT32_MAX, INT32_MIN, INT32_MAX, cover);
    EXPECT_EQ(cover.ancestors, std::vector<std::uint64_t>{0});
    EXPECT_EQ(cover.ranges, (std::vector<KeyRange>{{kFiveTo26, 5 * kFiveTo26 - 1}}));
}

TEST(QuadtreeCells, ACoverHoldsEveryRectangleThatMeetsItOnceAndFewOthers) {
    std::mt19937 random(3);
    const auto anyRect = [&] {
        const int x = int(random() % 40000) - 10000, y = int(random() % 40000) - 10000;
        return GeoRect(x, y, x + random() % (16 << random() % 10), y + random() % (16 << random() % 10));
    };
    CellCover cover;
    int needless = 0;
    for (int round = 0; round < 500; ++round) {
        const GeoRect query = anyRect();
        CoverCells(query.x1, query.x2, query.y2, query.y1, cover);
        for (int other = 0; other < 400; ++other) {
            const GeoRect rect = anyRect();
            const std::uint64_t key = CellKey(rect.x1, rect.x2, rect.y1, rect.y2);
            const auto found =
                std::ranges::count(cover.ancestors, key) + std::ranges::count_if(cover.ranges, [&](KeyRange range) {
                    return range.low <= key && key <= range.high;
                });
            if (rect.BoundsMeet(query))
                ASSERT_EQ(found, 1);
            else
                needless += found;
        }
    }
    EXPECT_LT(needless, 500 * 400 / 5);
}

} // namespace
} // namespace jqMap
