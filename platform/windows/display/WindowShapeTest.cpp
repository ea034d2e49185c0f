#include "platform/windows/display/WindowShape.h"

#include <gtest/gtest.h>

using Platform::Fineness;

namespace {

std::vector<int> CutsOf(double radius, Fineness fineness, int rows) {
    const auto shape = Platform::ShapeInPixels(radius, {100, 80}, fineness);
    std::vector<int> cuts;
    for (int y = 0; y < rows; ++y) {
        int cut = 0;
        while (!shape->Contains({cut, y}))
            ++cut;
        EXPECT_TRUE(shape->Contains({99 - cut, 79 - y}));
        EXPECT_FALSE(shape->Contains({100 - cut, 79 - y}));
        cuts.push_back(cut);
    }
    return cuts;
}

TEST(WindowShape, RoundCornersAreAsFineAsTheScreen) {
    EXPECT_EQ(CutsOf(6, Fineness(), 6), (std::vector{4, 2, 1, 1, 0, 0}));
    EXPECT_EQ(CutsOf(6, Fineness(2), 12), (std::vector{9, 6, 5, 4, 3, 2, 1, 1, 1, 0, 0, 0}));
    EXPECT_EQ(CutsOf(4.5, Fineness(), 4), (std::vector{2, 1, 0, 0}));
}

} // namespace
