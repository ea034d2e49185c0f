#include "ui/search/popup/ListPlacement.h"

#include <gtest/gtest.h>

namespace {

VeskPopupCtrlGrowSizeStrategy UsualStrategy() {
    VeskPopupCtrlGrowSizeStrategy strategy;
    strategy.SetMinSize({220, 0});
    strategy.SetMaxSize({-430, 400});
    strategy.SetWidthStep(110);
    return strategy;
}

TEST(ListPlacement, TheWidthGrowsInSteps) {
    for (const auto& [needed, given] : {std::pair{182, 220}, {220, 330}, {329, 330}, {402, 430}, {5000, 430}})
        EXPECT_EQ(UsualStrategy().GetSize({needed, 50}), (SIZE{given, 50})) << needed;
    EXPECT_EQ(UsualStrategy().GetSize({1, 401}).cy, 400);
}

TEST(ListPlacement, TheListStandsWhereThereIsRoom) {
    struct Case {
        const char* name;
        RECT field;
        SIZE needed;
        RECT list;
        bool below;
    };
    const Case cases[] = {
        {"under the field", {100, 100, 300, 120}, {150, 60}, {100, 121, 320, 181}, true},
        {"above a low field", {100, 560, 300, 580}, {150, 60}, {100, 498, 320, 558}, false},
        {"flush with the right edge", {790, 100, 990, 120}, {150, 60}, {770, 121, 990, 181}, true},
        {"with a bar for its height", {100, 100, 300, 120}, {150, 900}, {101, 120, 331, 520}, true},
        {"with a bar for its width", {100, 100, 300, 120}, {900, 60}, {100, 121, 530, 191}, true},
        {"cut to the space below", {100, 250, 300, 270}, {150, 390}, {100, 271, 330, 600}, true},
        {"cut to the space above", {100, 330, 300, 350}, {150, 390}, {100, 0, 330, 328}, false},
        {"with its bar on the screen", {800, 100, 1000, 120}, {150, 900}, {770, 120, 1000, 520}, true},
        {"not for a field off the screen", {100, 700, 300, 720}, {150, 60}, {}, true},
    };
    for (const Case& each : cases) {
        const ListPlacement placement = PlaceList(each.field, {0, 0, 1000, 600}, each.needed, UsualStrategy());
        EXPECT_EQ(placement.rect, each.list) << each.name;
        EXPECT_EQ(placement.below, each.below) << each.name;
    }
}

} // namespace
