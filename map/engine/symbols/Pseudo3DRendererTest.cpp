#include "map/engine/symbols/Pseudo3DRenderer.h"

#include "map/engine/device/testing/Canvas.h"
#include "map/engine/geometry/GeoObject.h"

#include <gtest/gtest.h>

namespace jqMap {
namespace {

constexpr COLORREF kRedWall = RGB(204, 0, 0);

/// In metres, which are pixels of a Canvas.
GeoComplex Ring(std::vector<tagGeoPoint> points, int height, int orientation = kOuterRing) {
    for (tagGeoPoint& point : points)
        point = PointScale(point, Canvas::kUnitsPerPixel);
    GeoComplex ring(kPartRing, std::move(points), orientation);
    ring.SetHeight(height * Canvas::kUnitsPerPixel);
    return ring;
}

GeoComplex Box(int x1, int y1, int x2, int y2, int height, int orientation = kOuterRing) {
    return Ring({{x1, y1}, {x2, y1}, {x2, y2}, {x1, y2}}, height, orientation);
}

class Pseudo3DTest : public testing::Test {
protected:
    void Begin(bool ordered = false) {
        m_canvas.Clear(nullptr, kPaper);
        m_renderer.BeginFrame(nullptr, m_library, m_canvas, ordered);
    }

    // A tower that reaches less far north than the low house beside it, and yet leans over it.
    const GeoObject m_tower{Box(20, 100, 50, 180, 60)};
    const GeoObject m_house{Box(54, 110, 100, 130, 5)};
    static constexpr POINT kOverlap{62, 115};

    Canvas m_canvas{200, 200};
    GraphLib m_library;
    Pseudo3DRenderer m_renderer;
};

TEST_F(Pseudo3DTest, ABlockShowsItsRoofAndItsSouthAndWestWalls) {
    GeoObject building(Box(50, 100, 150, 180, 30)); // lifted by (10, -28)
    building.AddPart(Box(80, 110, 130, 165, 30, kHoleRing));
    Begin();
    m_renderer.AddObject(building, BuildingColours{RGB(64, 128, 255), kBlack});
    m_renderer.Render();

    const COLORREF wall = RGB(51, 102, 204);
    EXPECT_EQ(m_canvas.At(155, 75), RGB(64, 128, 255));
    EXPECT_EQ(m_canvas.At(100, 170), wall);
    EXPECT_EQ(m_canvas.At(55, 130), wall);
    EXPECT_EQ(m_canvas.At(110, 95), wall);    // the courtyard's north wall
    EXPECT_EQ(m_canvas.At(110, 125), kPaper); // its ground
    EXPECT_EQ(m_canvas.At(100, 152), kBlack);
    EXPECT_EQ(GetCurrentObject(m_canvas.GetDC(), OBJ_BRUSH), GetStockObject(WHITE_BRUSH));
}

TEST_F(Pseudo3DTest, WhatLiesBehindAWallIsDrawnFirstWhateverTheOrderOfAdding) {
    for (const bool towerFirst : {true, false}) {
        Begin();
        for (const bool tower : {towerFirst, !towerFirst})
            m_renderer.AddObject(tower ? m_tower : m_house, BuildingColours{tower ? kRed : kBlue});
        m_renderer.Render();
        EXPECT_EQ(m_canvas.At(kOverlap.x, kOverlap.y), kRed);
        EXPECT_EQ(m_canvas.At(90, 115), kBlue);
    }
}

TEST_F(Pseudo3DTest, ThePartsOfOneBuildingCoverEachOtherLikewise) {
    GeoObject both(m_tower);
    both.AddPart(m_house.GetPart(0));
    Begin();
    m_renderer.AddObject(both, BuildingColours{kRed});
    m_renderer.Render();
    EXPECT_EQ(m_canvas.Count(kRed, {45, 90, 69, 120}), 24 * 30);
    EXPECT_EQ(m_canvas.At(90, 128), kRedWall);
}

TEST_F(Pseudo3DTest, OrderedModeFollowsTheValuesAlone) {
    Begin(true);
    m_renderer.AddOrderedObject(m_house, BuildingColours{kBlue}, 2);
    m_renderer.AddOrderedObject(m_tower, BuildingColours{kRed}, 1);
    m_renderer.Render();
    EXPECT_EQ(m_canvas.At(kOverlap.x, kOverlap.y), kBlue);
}

TEST_F(Pseudo3DTest, BuildingsThatCoverEachOtherAreAllDrawn) {
    const GeoObject bracket(
        Ring({{20, 60}, {120, 60}, {120, 80}, {40, 80}, {40, 130}, {120, 130}, {120, 150}, {20, 150}}, 30));
    const GeoObject inner(Box(70, 95, 160, 120, 30));
    const Block a(bracket.GetParts(), nullptr), b(inner.GetParts(), nullptr);
    ASSERT_TRUE(Occludes(a, b, nullptr) && Occludes(b, a, nullptr));
    const GeoObject extreme(Box(INT32_MIN, INT32_MIN, INT32_MAX, -1000, INT32_MAX / Canvas::kUnitsPerPixel));

    Begin();
    m_renderer.AddObject(bracket, BuildingColours{kRed});
    m_renderer.AddObject(inner, BuildingColours{kBlue});
    m_renderer.AddObject(extreme, BuildingColours{kGreen});
    m_renderer.Render();
    EXPECT_GT(m_canvas.Count(kRed), 0);
    EXPECT_GT(m_canvas.Count(kBlue), 0);
}

} // namespace
} // namespace jqMap
