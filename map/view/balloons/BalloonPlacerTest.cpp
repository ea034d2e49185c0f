#include "map/view/balloons/BalloonPlacer.h"

#include "map/engine/device/JQGraphLibScaleDevice.h"
#include "map/view/testing/MapViewFixture.h"

#include <deque>

namespace jqMap {
namespace {

/// At one pixel for a tenth of a millimetre, so that the rings lie 80, 150, 300 and 500 pixels out.
class Placement : public testing::Test {
protected:
    static constexpr SIZE kBox{40, 20};

    Placement() { m_device.SetPixelsPerMillimetre(10); }

    PlacedObject& Add(std::uint32_t id, POINT anchor, SIZE size = kBox) {
        PlacedObject& object = m_objects.emplace_back(BalloonKey{1, id}, size);
        object.SetScreenAnchor(anchor);
        return object;
    }

    void Place(Movement movement = Movement::None) {
        std::vector<PlacedObject*> objects;
        for (PlacedObject& object : m_objects)
            objects.push_back(&object);
        m_placer.Reserve(m_reserved, m_device, {0, 0});
        m_placer.Place(objects, m_device, movement);
    }

    JQGraphLibScaleDevice m_device{RECT{0, 0, 2000, 2000}};
    std::vector<RECT> m_reserved;
    BalloonPlacer m_placer;
    std::deque<PlacedObject> m_objects;
};

TEST_F(Placement, FortyPlacesAreOfferedRingByRing) {
    BalloonAnglePlacedStrategy strategy;
    strategy.Start(m_device, kBox);
    std::vector<POINT> offsets;
    for (int index = 0; const auto position = strategy.NextPosition(); ++index) {
        EXPECT_EQ(position->level, 1 + index / 10);
        offsets.push_back(position->offset);
    }
    ASSERT_EQ(offsets.size(), 40u);
    const std::vector<POINT> firstRing{{20, -90}, {-20, -90}, {20, 90},   {-20, 90}, {100, 0},
                                       {-100, 0}, {76, -66},  {-76, -66}, {76, 66},  {-76, 66}};
    EXPECT_EQ(std::vector(offsets.begin(), offsets.begin() + 10), firstRing);
    EXPECT_EQ(offsets.back(), (POINT{-373, 363}));
}

TEST_F(Placement, TheLowerKeyChoosesFirstAndNoAnchorIsCovered) {
    const PlacedObject& second = Add(2, {1000, 1000});
    const PlacedObject& first = Add(1, {1001, 1000});
    Add(3, {1030, 910});
    Place();
    EXPECT_EQ(first.GetOffset(), (POINT{-20, -90})) << "the third anchor lies in the first place offered";
    EXPECT_EQ(second.GetOffset(), (POINT{20, 90}));
}

TEST_F(Placement, TheMiddleOfABoxStaysInTheWindow) {
    const PlacedObject& top = Add(1, {1000, 20});
    const PlacedObject& right = Add(2, {2000, 1000});
    Place();
    EXPECT_EQ(top.GetOffset(), (POINT{20, 90}));
    EXPECT_EQ(right.GetOffset(), (POINT{-20, -90}));
}

TEST_F(Placement, APanKeepsEveryFreePlaceAndAJumpOnlyNearOnesInTheWindow) {
    struct Case {
        int above; ///< the anchor lies so far above the window at first
        int found; ///< and the box so far below the anchor
        bool isKeptInJump;
    };
    for (const Case& c : {Case{120, 160, true}, {250, 310, false}, {450, 510, false}}) {
        m_objects.clear();
        PlacedObject& object = Add(1, {1000, -c.above});
        Place();
        ASSERT_EQ(object.GetOffset().y, c.found);
        for (const int anchor : {1000, 1950}) { // the second leaves the box outside
            object.SetScreenAnchor({1000, anchor});
            Place(Movement::Pan);
            EXPECT_EQ(object.GetOffset().y, c.found);
        }
        object.SetScreenAnchor({1000, 1000});
        Place(Movement::Jump);
        EXPECT_EQ(object.GetOffset().y, c.isKeptInJump ? c.found : -90);
        object.SetScreenAnchor({1000, 20});
        Place(Movement::Jump);
        EXPECT_GT(object.GetCentre().y, 0);
    }
}

TEST_F(Placement, InAPanABoxComesInWithItsAnchor) {
    const PlacedObject& outside = Add(1, {1000, -50});
    const PlacedObject& inside = Add(2, {500, 50});
    Place(Movement::Pan);
    EXPECT_EQ(outside.GetOffset(), (POINT{20, -90}));
    EXPECT_EQ(inside.GetOffset(), (POINT{20, 90}));
}

TEST_F(Placement, NobodyWhoLooksForAPlaceTakesAKeptOne) {
    PlacedObject& near = Add(2, {1000, 1000});
    PlacedObject& far = Add(3, {500, -120});
    Place();
    const PlacedObject& newcomer = Add(1, {1000, 1000});
    Place();
    EXPECT_EQ(near.GetOffset(), (POINT{20, -90}));
    EXPECT_EQ(newcomer.GetOffset(), (POINT{20, 90}));

    // Its own place is taken now, and the first one that it is offered is the neighbour's.
    far.SetScreenAnchor({1000, 1001});
    m_reserved = {{1000, 1140, 1040, 1180}};
    Place();
    EXPECT_EQ(near.GetOffset(), (POINT{20, -90}));
    EXPECT_EQ(newcomer.GetOffset(), (POINT{20, 90}));
    EXPECT_EQ(far.GetOffset(), (POINT{100, 0}));
}

TEST_F(Placement, OneWithoutAFreePlaceIsHiddenAndReturnsToItsOwn) {
    const PlacedObject& kept = Add(2, {1000, 1000});
    Place();
    m_reserved = {{0, 0, 2000, 2000}};
    Place();
    EXPECT_TRUE(kept.IsHidden());
    m_reserved.clear();
    Place();
    EXPECT_FALSE(kept.IsHidden());
    EXPECT_EQ(kept.GetOffset(), (POINT{20, -90}));
}

} // namespace
} // namespace jqMap
