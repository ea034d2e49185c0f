#include "map/engine/project/JQBaseObjLayerImpl.h"
#include "map/view/FlightAnimation.h"
#include "map/view/IJourneyView.h"
#include "map/view/IPanelledView.h"
#include "map/view/testing/MapViewFixture.h"

#include "platform/sync/Clock.h"
#include "platform/windows/queue/DisplayEvents.h"

namespace jqMap {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct SlowLayer final : JQBaseObjLayerImpl {
    static constexpr DWORD kTime = 500;

    explicit SlowLayer(JQMapProjectImpl& project) : JQBaseObjLayerImpl(project, project.NewLayerId(), "slow") {}

    void Draw(IJQDevice&, DrawTarget) override { Sleep(kTime); }
    void DrawObject(const GeoObject&, IJQDevice&, Highlight) override {}
    bool Identify(IJQDevice&, const tagGeoPoint&, double, IIdentifyCallback&) override { return true; }
};

class Navigation : public MapViewFixture {
protected:
    Navigation() { Open(); }

    int Scale() const { return View().GetCurrentScale(); }
    bool Shows(const GeoRect& extent) const {
        return MapRectToDevice(*TransformOf(View()), extent) == RECT{0, 0, kWindow.cx, kWindow.cy};
    }
};

TEST_F(Navigation, ThePointUnderThePointerStaysWhileWheeling) {
    for (const char* axes : {R"(xAsis="2" yAsis="4")", R"(xAsis="2" yAsis="1")", R"(xAsis="1" yAsis="2")"}) {
        SCOPED_TRACE(axes);
        Open({.axes = axes});
        Show(TestMap::kCentre, 18000);
        const POINT pointer{531, 187};
        const tagGeoPoint place = PointAt(pointer);
        m_drive.MoveMouse(pointer);
        const std::pair<int, int> turns[] = {{1, 10800}, {1, 6480}, {2, 2332}, {1, 1400}, {1, 1400}, {-3, 6480}};
        for (const auto& [notches, scale] : turns) {
            m_drive.TurnWheel(notches);
            EXPECT_NEAR(Scale(), scale, 3);
            EXPECT_NEAR(PixelOf(place).x, pointer.x, 1);
            EXPECT_NEAR(PixelOf(place).y, pointer.y, 1);
        }
    }
}

TEST_F(Navigation, FromTheWholeMapOnThePlaceUnderThePointerStaysToo) {
    for (const POINT pointer : {POINT{110, 20}, POINT{690, 300}, POINT{250, 590}}) {
        Run([&] { View().SetExtentRect(std::nullopt); });
        const tagGeoPoint place = PointAt(pointer);
        m_drive.MoveMouse(pointer);
        for (const int notches : {1, 1, 3, 2, -4, -2, 5, -20, 4}) {
            m_drive.TurnWheel(notches);
            EXPECT_NEAR(PixelOf(place).x, pointer.x, 2) << pointer.x << " " << notches;
            EXPECT_NEAR(PixelOf(place).y, pointer.y, 2) << pointer.x << " " << notches;
        }

        const POINT before = PixelOf(place);
        m_drive.TapKey(pointer.x < 400 ? VK_RIGHT : VK_LEFT);
        EXPECT_EQ(std::abs(PixelOf(place).x - before.x), 30) << "the map jumped";
    }
}

TEST_F(Navigation, TheWheelFindsThePlaceAgainUntilThePointerMoves) {
    Show(TestMap::kFarHouse, 3000);
    const POINT pointer{700, 100};
    const tagGeoPoint place = PointAt(pointer);
    m_drive.MoveMouse(pointer);
    m_drive.TurnWheel(-20);
    EXPECT_GT(std::abs(PixelOf(place).x - pointer.x), 100);
    m_drive.TurnWheel(3);
    EXPECT_NEAR(PixelOf(place).x, pointer.x, 2);

    // From beside the map the wheel leads to it.
    m_drive.MoveMouse({40, 300});
    m_drive.TurnWheel(-20);
    m_drive.TurnWheel(20);
    EXPECT_TRUE(Project().GetExtent().BoundsCover(View().GetExtent()));
}

TEST_F(Navigation, AFastTurnOfTheWheelNotifiesOnceAndEndsAtTheLimits) {
    m_drive.MoveMouse(kMiddle);
    m_drive.TurnWheel(-3);
    EXPECT_THAT(m_sink.Take(), ElementsAre("extent"));
    EXPECT_FALSE(Project().IsFastDrawing());

    m_drive.TurnWheel(-20);
    EXPECT_NEAR(Scale(), View().GetMaxScale(), 1);
    m_drive.TurnWheel(20);
    EXPECT_EQ(Scale(), 1400);
    EXPECT_THAT(m_sink.Take(), ElementsAre("extent", "extent"));

    Project().SetParam(kParamInvertWheel, 0);
    m_drive.TurnWheel(1);
    EXPECT_EQ(Scale(), 2333);
}

TEST_F(Navigation, KeysPanByThirtyPixelsAndZoomByTwo) {
    const std::pair<std::vector<int>, POINT> pans[] = {{{VK_LEFT, VK_NUMPAD4, 'A'}, {30, 0}},
                                                       {{VK_UP, VK_NUMPAD8, 'W'}, {0, 30}},
                                                       {{VK_RIGHT, VK_NUMPAD6, 'D'}, {-30, 0}},
                                                       {{VK_DOWN, VK_NUMPAD2, 'X'}, {0, -30}}};
    for (const auto& [keys, move] : pans)
        for (const int key : keys) {
            const POINT before = PixelOf(TestMap::kHouse);
            m_drive.TapKey(key);
            EXPECT_EQ(PixelOf(TestMap::kHouse), (POINT{before.x + move.x, before.y + move.y})) << key;
        }

    Show(TestMap::kCentre, 5000);
    const std::pair<int, int> zooms[] = {{VK_SUBTRACT, 10000}, {VK_OEM_MINUS, 20000}, {VK_ADD, 10000},
                                         {VK_OEM_PLUS, 5000},  {VK_ADD, 2500},        {VK_ADD, 1400}};
    for (const auto& [key, scale] : zooms) {
        m_drive.TapKey(key);
        EXPECT_EQ(Scale(), scale);
        EXPECT_EQ(PixelOf(TestMap::kCentre), kMiddle);
    }
}

TEST_F(Navigation, KeysThatCanGoNoFartherChangeNothing) {
    Show({0, 0}, 1400);
    for (const int key : {VK_ADD, VK_LEFT, VK_UP})
        m_drive.TapKey(key);
    Run([&] { View().SetExtentRect(std::nullopt); });
    for (const int key : {VK_SUBTRACT, VK_LEFT, VK_DOWN})
        m_drive.TapKey(key);
    EXPECT_THAT(m_sink.Take(), IsEmpty());
    EXPECT_FALSE(View().CanNavigateHistory(true));
}

TEST_F(Navigation, ShiftingStopsAtTheMapsEnd) {
    Run([&] { View().ShiftBy(-TestMap::kSide, 100, true); });
    EXPECT_EQ(View().GetExtent().x1, 0);
    EXPECT_THAT(m_sink.Take(), ElementsAre("extent"));

    Show(TestMap::kCentre, 45000);
    const GeoRect wide = View().GetExtent();
    ASSERT_GT(wide.SpanX(), TestMap::kSide);
    Run([&] { View().ShiftBy(5000, 5000, false); });
    EXPECT_NEAR(View().GetExtent().x1, wide.x1, 1);
    EXPECT_NEAR(View().GetExtent().y1, wide.y1 + 5000, 1);
    EXPECT_FALSE(View().CanNavigateHistory(true));
}

TEST_F(Navigation, HistoryKeepsTheTwentyNewestAndLeadsBothWays) {
    Project().SetParam(kParamAnimatedNavigation, 0);
    std::vector<GeoRect> extents;
    for (int step = 0; step < 21; ++step) {
        extents.push_back(View().GetExtent());
        m_drive.TapKey(VK_RIGHT);
    }
    for (int step = 20; step > 0; --step) {
        Run([&] { View().NavigateHistory(true); });
        EXPECT_TRUE(Shows(extents[step])) << step;
    }
    EXPECT_FALSE(View().CanNavigateHistory(true));
    Run([&] { View().NavigateHistory(false); });
    EXPECT_TRUE(Shows(extents[2]));
    Run([&] { View().NavigateHistory(true); });
    EXPECT_TRUE(Shows(extents[1]));
}

TEST_F(Navigation, AFlightTakesSeventyMillisecondsAFrameAndArrivesExactly) {
    const GeoRect target = View().GetRectForScale(TestMap::kFarHouse, 2000);
    const DWORD start = GetTickCount();
    Run([&] { View().SetExtent(target); });
    EXPECT_EQ(GetTickCount() - start, 24 * 70u);
    EXPECT_TRUE(Shows(target));
    EXPECT_EQ(Scale(), 2000);
    EXPECT_EQ(Picture().At(kMiddle.x, kMiddle.y), TestMap::kRoof);
    EXPECT_FALSE(Project().IsFastDrawing());
    EXPECT_THAT(m_sink.Take(), ElementsAre("extent"));
}

TEST_F(Navigation, APressEndsAFlightAtItsTarget) {
    const GeoRect target = View().GetRectForScale(TestMap::kFarHouse, 2000);
    Run([&] {
        Platform::ReportInput({.message = WM_KEYDOWN, .window = Window(), .code = VK_SPACE});
        const DWORD start = GetTickCount();
        View().SetExtent(target);
        EXPECT_EQ(GetTickCount(), start);
    });
    EXPECT_TRUE(Shows(target));
    EXPECT_EQ(Picture().At(kMiddle.x, kMiddle.y), TestMap::kRoof);
}

TEST_F(Navigation, AFlightOverAMapThatTakesLongToDrawEndsAtItsTarget) {
    const GeoRect target = View().GetRectForScale(TestMap::kFarHouse, 2000);
    const DWORD start = GetTickCount();
    Run([&] {
        Project().InsertLayer(std::make_unique<SlowLayer>(Project()), nullptr);
        View().SetExtent(target);
    });
    EXPECT_EQ(GetTickCount() - start, 2 * SlowLayer::kTime);
    EXPECT_TRUE(Shows(target));
    EXPECT_EQ(Picture().At(kMiddle.x, kMiddle.y), TestMap::kRoof);
}

TEST_F(Navigation, AJourneyIsOneFlightHoweverManyStepsItHas) {
    const GeoRect departure = View().GetExtent(), target = View().GetRectForScale(TestMap::kFarHouse, 2000);
    auto& journeys = dynamic_cast<IJourneyView&>(View());
    const DWORD start = GetTickCount();
    Run([&] {
        journeys.BeginJourney();
        View().SetExtent(std::nullopt);
        View().SetExtent(target);
        EXPECT_TRUE(Shows(target));
        EXPECT_EQ(GetTickCount(), start);
        journeys.EndJourney();
    });
    EXPECT_EQ(GetTickCount() - start, 24 * 70u);
    EXPECT_TRUE(Shows(target));
    EXPECT_EQ(Picture().At(kMiddle.x, kMiddle.y), TestMap::kRoof);

    Run([&] { View().NavigateHistory(true); });
    EXPECT_TRUE(Shows(departure));
}

TEST_F(Navigation, FlightsRiseOnLongWaysAndGoStraightOnShortOnes) {
    const FlightAnimation far(View(), View().GetRectForScale(TestMap::kFarHouse, 5000));
    ASSERT_EQ(far.GetFrameCount(), 24);
    EXPECT_EQ(far.GetFrame(0).scale, 5000);
    EXPECT_NEAR(far.GetFrame(10).scale, View().GetFitScale(Union(View().GetExtent(), far.GetTarget())), 2);
    EXPECT_NEAR(far.GetFrame(23).scale, 5000, 2);
    const double step = PointDistance(TestMap::kCentre, TestMap::kFarHouse) / 20;
    for (const auto& [frame, left] : {std::pair{19, 1.0}, {20, 0.6}, {21, 0.3}, {22, 0.1}, {23, 0.0}})
        EXPECT_NEAR(PointDistance(far.GetFrame(frame).centre, TestMap::kFarHouse), left * step, 3);

    const FlightAnimation near(View(), View().GetRectForScale(PointAt({kMiddle.x + 270, kMiddle.y}), 5000));
    EXPECT_EQ(near.GetFrameCount(), 270 / (800 / 15) + 1);
    EXPECT_EQ(near.GetFrame(3).scale, 5000);

    const FlightAnimation zoom(View(), View().GetRectForScale(TestMap::kCentre, 9000));
    ASSERT_EQ(zoom.GetFrameCount(), 21);
    EXPECT_EQ(zoom.GetFrame(10).scale, 7000);
    EXPECT_EQ(zoom.GetFrame(10).centre, TestMap::kCentre);
}

TEST_F(Navigation, TinyWindowsFlyToo) {
    for (const SIZE size : {SIZE{14, 14}, SIZE{1, 1}}) {
        Open({}, size);
        Run([&] { View().FlashObject(TestMap::kFarHouse, 0); });
        EXPECT_TRUE(View().GetExtent().ContainsPoint(TestMap::kFarHouse));
    }
}

TEST_F(Navigation, ZoomToSelectionComesNearerOnlyFromBeyondTheThreshold) {
    Run([&] { View().SelectObject(TestMap::kHouses, TestMap::kFarHouseId, SelectMode::Select); });
    Run([&] { View().ZoomToSelection(ZoomTarget::Identified, 2000, 4000, 0, false); });
    EXPECT_EQ(PixelOf(TestMap::kCentre), kMiddle);

    Run([&] { View().ZoomToSelection(ZoomTarget::Both, 2000, 6000, 10, false); });
    EXPECT_EQ(Scale(), 5000);
    EXPECT_EQ(PixelOf(TestMap::kFarHouse), kMiddle);

    Run([&] { View().ZoomToSelection(ZoomTarget::Selected, 2000, 4000, 10, true); });
    EXPECT_EQ(Scale(), 2000);
    EXPECT_EQ(PointerIn(View()), kMiddle);

    Run([&] {
        View().SetSelectionFlags(kNextSelectionAdds, 0);
        View().SelectObject(TestMap::kHouses, TestMap::kHouseId, SelectMode::Select);
        View().ZoomToSelection(ZoomTarget::Selected, 2000, 1500, 0, false);
    });
    EXPECT_TRUE(View().GetExtent().BoundsCover({TestMap::kHouse, TestMap::kFarHouse}));
}

TEST_F(Navigation, ZoomToSelectionMovesForWhatAPanelOrTheBorderCuts) {
    const auto zoom = [&] { View().ZoomToSelection(ZoomTarget::Selected, 0, 0, 10, false); };
    Run([&] { View().SelectObject(TestMap::kHouses, TestMap::kFarHouseId, SelectMode::Select); });
    Run([&] { View().FlashObject(PointAdd(TestMap::kFarHouse, {5000, 5000}), 5000); });
    const POINT house = PixelOf(TestMap::kFarHouse);
    ASSERT_NE(house, kMiddle);

    auto& panelled = dynamic_cast<IPanelledView&>(View());
    panelled.SetPanels({{house.x + 50, 0, house.x + 90, 600}});
    Run(zoom);
    EXPECT_EQ(PixelOf(TestMap::kFarHouse), house);

    panelled.SetPanels({{house.x - 5, house.y - 30, house.x + 5, house.y - 20}});
    Run(zoom);
    EXPECT_EQ(PixelOf(TestMap::kFarHouse), kMiddle) << "a mark on the house would be covered";

    panelled.SetPanels({});
    Run([&] { View().SetExtentRect(ShiftedExtent(View(), {0, kMiddle.y - 20})); });
    Run(zoom);
    EXPECT_EQ(PixelOf(TestMap::kFarHouse), kMiddle) << "it would be cut";
}

TEST_F(Navigation, ResizingKeepsTheScaleAndTheCorner) {
    const POINT house = PixelOf(TestMap::kHouse);
    m_drive.ResizeWindow(Window(), {1000, 700});
    EXPECT_EQ(PixelOf(TestMap::kHouse), house);
    EXPECT_NEAR(Scale(), 5000, 20);
    EXPECT_EQ(Picture().At(900, 680), TestMap::kGround);

    Run([&] { View().FreezeSize(true); });
    m_drive.ResizeWindow(Window(), {1100, 700});
    EXPECT_EQ(Picture().At(1050, 680), RGB(255, 255, 255));
    Run([&] { View().FreezeSize(false); });
    EXPECT_EQ(Picture().At(1050, 680), TestMap::kGround);
}

} // namespace
} // namespace jqMap
