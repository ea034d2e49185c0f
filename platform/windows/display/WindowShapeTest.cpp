#include "platform/windows/display/WindowShape.h"

#include "platform/windows/RoundedCorners.h"

#include <gtest/gtest.h>

using Platform::Fineness;

namespace {

std::vector<int> CutsOf(Fineness fineness, int rows) {
    const auto shape = Platform::ShapeInPixels(std::nullopt, WS_EX_ROUNDED, {100, 80}, fineness);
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
    EXPECT_EQ(CutsOf(Fineness(), 6), (std::vector{4, 2, 1, 1, 0, 0}));
    EXPECT_EQ(CutsOf(Fineness(2), 12), (std::vector{9, 6, 5, 4, 3, 2, 1, 1, 1, 0, 0, 0}));
}

} // namespace
