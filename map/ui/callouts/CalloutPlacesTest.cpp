#include "map/ui/callouts/CalloutPlaces.h"

#include "platform/Rect.h"

#include <gtest/gtest.h>

namespace {

/// Of 200 by 100, as it stands above a new callout's anchor.
RECT FrameAbove(POINT anchor) {
    return {anchor.x - 77, anchor.y - 123, anchor.x + 123, anchor.y - 23};
}

TEST(CalloutPlaces, AFrameThatWouldCoverItsAnchorGoesToTheRoomierSide) {
    const struct {
        const char* what;
        RECT area;
        POINT anchor, corner;
    } cases[] = {{"fits", {0, 0, 800, 600}, {400, 300}, {323, 177}},
                 {"slides left", {0, 0, 800, 600}, {790, 300}, {600, 177}},
                 {"to the right", {0, 0, 800, 600}, {200, 50}, {228, 0}},
                 {"to the left", {0, 0, 800, 600}, {600, 50}, {372, 0}},
                 {"below", {0, 0, 400, 600}, {200, 50}, {123, 78}},
                 {"no room", {0, 0, 400, 150}, {150, 50}, {155, 0}}};
    for (const auto& [what, area, anchor, corner] : cases) {
        const RECT frame = EscapeFromAnchor(FrameAbove(anchor), anchor, area);
        EXPECT_EQ(frame, (RECT{corner.x, corner.y, corner.x + 200, corner.y + 100})) << what;
    }
}

TEST(CalloutPlaces, InTheEndItIsWholeAndOffItsAnchorWhereverThatCanBe) {
    for (const RECT area : {RECT{50, 40, 850, 640}, {50, 40, 470, 190}, {50, 40, 260, 260}, {50, 40, 300, 180}})
        for (POINT anchor{0, 0}; anchor.x < area.right + 40; anchor.x += 7)
            for (anchor.y = 0; anchor.y < area.bottom + 40; anchor.y += 7) {
                const RECT frame =
                    NearestReadablePlace(EscapeFromAnchor(FrameAbove(anchor), anchor, area), anchor, area);
                const bool hasRoom = std::max(anchor.x - area.left, area.right - anchor.x) > 205 ||
                                     std::max(anchor.y - area.top, area.bottom - anchor.y) > 105;

                ASSERT_EQ(ShiftIntoArea(frame, area), POINT{}) << anchor.x << "," << anchor.y;
                ASSERT_FALSE(hasRoom && PtInRect(&frame, anchor)) << anchor.x << "," << anchor.y;
            }
}

} // namespace
