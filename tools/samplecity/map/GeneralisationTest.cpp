#include "tools/samplecity/map/Generalisation.h"

#include <gtest/gtest.h>

namespace SampleCity {
namespace {

/// A square of 100 metres, with a point in the middle of each side.
Area Block(int column, int row, Cover cover) {
    const Point ring[] = {{0, 0}, {1, 0}, {2, 0}, {2, 1}, {2, 2}, {1, 2}, {0, 2}, {0, 1}};
    Area area{cover};
    for (const Point point : ring)
        area.shape.outer.push_back({(2 * column + point.x) * 5000, (2 * row + point.y) * 5000});
    return area;
}

TEST(Generalisation, KeepsOnlyTheBendsThatShow) {
    const Line line{{9000, 0}, {6000, 100}, {3000, 0}, {1500, 1000}, {0, 0}};
    EXPECT_EQ(Simplified(line, 2), (Line{{9000, 0}, {3000, 0}, {1500, 1000}, {0, 0}}));
    EXPECT_EQ(Simplified(line, 20), (Line{{9000, 0}, {0, 0}}));
}

TEST(Generalisation, JoinsBlocksOfOneCoverAroundAnother) {
    std::vector<Area> blocks;
    for (int index = 0; index < 9; ++index)
        blocks.push_back(Block(index % 3, index / 3, index == 4 ? Cover::Park : Cover::Estate));
    const std::vector<Area> areas = Generalised(blocks, 2);

    ASSERT_EQ(areas.size(), 2u);
    const Polygon &estate = areas[0].shape, &park = areas[1].shape;
    EXPECT_EQ(estate.outer, (Line{{0, 0}, {30000, 0}, {30000, 30000}, {0, 30000}}));
    EXPECT_EQ(park.outer, (Line{{10000, 10000}, {20000, 10000}, {20000, 20000}, {10000, 20000}}));
    ASSERT_EQ(estate.holes.size(), 1u);
    EXPECT_EQ(estate.holes[0], (Line{{10000, 10000}, {10000, 20000}, {20000, 20000}, {20000, 10000}}));
}

} // namespace
} // namespace SampleCity
