#include "print/map/PrintCalloutPlaces.h"

#include "map/view/ViewGeometry.h"
#include "map/view/balloons/PlacedObject.h"
#include "platform/Rect.h"

#include <gtest/gtest.h>

#include <random>

namespace {

constexpr int kDotsPerInch = 254; // ten in a millimetre
constexpr RECT kMap{100, 200, 1900, 1500};
constexpr CalloutTailSize kTail{{20, 20}, {60, 60}};

bool Meet(const RECT& a, const RECT& b) {
    RECT common{};
    return IntersectRect(&common, &a, &b);
}

RECT FrameOf(const PrintCalloutPlace& callout) {
    return jqMap::RectAround(callout.centre, callout.size);
}

PrintCalloutPlace Make(POINT anchor, SIZE house, SIZE size, POINT offset) {
    return {.anchor = anchor,
            .house = jqMap::RectAround(anchor, house),
            .size = size,
            .tail = kTail,
            .centre = {anchor.x + offset.x, anchor.y + offset.y},
            .isFixed = false};
}

TEST(PrintCalloutPlaces, WhatHidesNothingStaysWhereItIs) {
    std::vector callouts{Make({900, 900}, {100, 60}, {300, 200}, {200, -200}),
                         Make({900, 1300}, {100, 60}, {300, 200}, {-300, 0})};
    const auto wanted = callouts;
    PlacePrintCallouts(callouts, kMap, kDotsPerInch);
    for (std::size_t index = 0; index < callouts.size(); ++index)
        EXPECT_EQ(callouts[index].centre, wanted[index].centre);
}

TEST(PrintCalloutPlaces, HousesPointersAndCalloutsAreSeenOnTheMap) {
    std::mt19937 random(1);
    const auto between = [&](LONG from, LONG to) { return from + static_cast<LONG>(random() % (to - from)); };
    for (int map = 0; map < 20; ++map) {
        SCOPED_TRACE(map);
        std::vector<PrintCalloutPlace> callouts;
        for (int count = 0; count < 7; ++count)
            callouts.push_back(Make({between(kMap.left, kMap.right), between(kMap.top, kMap.bottom)}, {90, 70},
                                    {between(150, 400), between(60, 200)}, {30, -30}));
        callouts.front().isFixed = true;
        callouts.front().centre = {1000, 800};
        PlacePrintCallouts(callouts, kMap, kDotsPerInch);

        EXPECT_EQ(callouts.front().centre, (POINT{1000, 800}));
        for (const PrintCalloutPlace& callout : callouts) {
            if (callout.isFixed)
                continue;
            const RECT frame = FrameOf(callout);
            EXPECT_TRUE(FindCalloutTail(frame, callout.anchor, kTail));
            EXPECT_EQ(jqMap::Joined(kMap, frame), kMap);
            for (const PrintCalloutPlace& other : callouts) {
                EXPECT_FALSE(Meet(frame, other.house));
                EXPECT_FALSE(&other != &callout && Meet(frame, FrameOf(other)));
            }
        }
    }
}

TEST(PrintCalloutPlaces, WithoutRoomACalloutStillStandsOnTheMap) {
    std::vector callouts{Make({1000, 800}, {1700, 1200}, {400, 300}, {0, 0}),
                         Make({1000, 800}, {100, 60}, {2500, 300}, {0, 0})};
    PlacePrintCallouts(callouts, kMap, kDotsPerInch);
    EXPECT_EQ(jqMap::Joined(kMap, FrameOf(callouts[0])), kMap);
    EXPECT_EQ(callouts[1].centre.x, 1000);
}

} // namespace
