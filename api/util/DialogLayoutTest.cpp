#include "api/util/DialogLayout.h"

#include <gtest/gtest.h>

TEST(DialogLayout, EachAnchorMovesOneAxis) {
    using enum LayoutSide;
    constexpr SIZE kSize{30, 10};
    LayoutList list;
    const LayoutItem first(list, 1, {100, 20}, POINT{50, 7});
    const LayoutItem below(list, 2, kSize, {first, Below, 5}, {first, AlignLeft, 2});
    const LayoutItem above(list, 3, kSize, {first, Above, 5}, {first, AlignRight, 2});
    const LayoutItem right(list, 4, kSize, {first, RightOf, 5}, {first, AlignBottom});
    const LayoutItem left(list, 5, kSize, {first, LeftOf, 5}, {first, AlignTop, 1});
    const LayoutItem free(list, 6, kSize, {right, RightOf}, 3);

    LayoutResult result;
    CollectLayout(list, result);
    const std::vector<RECT> expected{{50, 7, 150, 27},   {52, 32, 82, 42}, {122, -8, 152, 2},
                                     {155, 17, 185, 27}, {15, 8, 45, 18},  {185, 3, 215, 13}};
    EXPECT_EQ(std::vector<RECT>(result.items.begin(), result.items.end()), expected);
    EXPECT_EQ(result.bounds, (RECT{15, -8, 215, 42}));

    CollectLayout({}, result);
    EXPECT_TRUE(result.items.empty());
    EXPECT_EQ(result.bounds, RECT{});
}
