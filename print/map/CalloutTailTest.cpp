#include "print/map/CalloutTail.h"

#include <gmock/gmock.h>

using testing::ElementsAreArray;

namespace {

constexpr RECT kFrame{100, 100, 201, 161};
constexpr CalloutTailSize kSize{.inset = {20, 10}, .base = {12, 12}};

TEST(CalloutTail, PointsFromTheNearestSideToItsAnchor) {
    const struct {
        POINT anchor;
        std::array<POINT, 8> outline;
    } cases[] = {
        {{90, 50}, {{{100, 100}, {120, 100}, {90, 50}, {132, 100}, {200, 100}, {200, 160}, {100, 160}, {100, 100}}}},
        {{150, 99}, {{{100, 100}, {169, 100}, {150, 99}, {181, 100}, {200, 100}, {200, 160}, {100, 160}, {100, 100}}}},
        {{149, 300},
         {{{100, 100}, {200, 100}, {200, 160}, {132, 160}, {149, 300}, {120, 160}, {100, 160}, {100, 100}}}},
        {{300, 162},
         {{{100, 100}, {200, 100}, {200, 160}, {181, 160}, {300, 162}, {169, 160}, {100, 160}, {100, 100}}}},
        {{50, 130}, {{{100, 100}, {200, 100}, {200, 160}, {100, 160}, {100, 136}, {50, 130}, {100, 124}, {100, 100}}}},
        {{50, 100}, {{{100, 100}, {200, 100}, {200, 160}, {100, 160}, {100, 122}, {50, 100}, {100, 110}, {100, 100}}}},
        {{250, 160},
         {{{100, 100}, {200, 100}, {200, 139}, {250, 160}, {200, 151}, {200, 160}, {100, 160}, {100, 100}}}},
    };
    for (const auto& [anchor, outline] : cases) {
        SCOPED_TRACE(std::to_string(anchor.x) + ", " + std::to_string(anchor.y));
        const auto tail = FindCalloutTail(kFrame, anchor, kSize);
        ASSERT_TRUE(tail);
        EXPECT_THAT(GetCalloutOutline(kFrame, anchor, *tail), ElementsAreArray(outline));
    }
    for (const POINT anchor : {POINT{100, 100}, POINT{150, 130}, POINT{150, 161}, POINT{250, 161}})
        EXPECT_FALSE(FindCalloutTail(kFrame, anchor, kSize));
}

} // namespace
