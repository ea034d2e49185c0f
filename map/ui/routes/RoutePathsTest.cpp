#include "city/City.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/ui/LocationResolver.h"
#include "map/ui/MapObjectInfoActions.h"
#include "map/ui/info/BuiltInControllers.h"
#include "map/ui/routes/CarRoutePath.h"
#include "map/ui/routes/PublicTransportRoutePath.h"
#include "map/ui/routes/RouteGraphic.h"
#include "map/ui/testing/RouteFixture.h"
#include "map/view/PointedThing.h"
#include "map/view/tools/IJQTool.h"
#include "platform/windows/Input.h"
#include "routing/car/CarRoutingEngine.h"

using jqMap::tagGeoPoint;
using testing::ElementsAre;
using testing::SizeIs;

namespace {

class RouteOnMap : public RouteFixture {
protected:
    /// Searches through the points, as the user would.
    void Drive(const std::vector<tagGeoPoint>& points) {
        Stops().ResetToCarType();
        Stops().SetStart({.point = points.front()});
        for (const tagGeoPoint point : std::span(points).subspan(1, points.size() - 2))
            Stops().InsertStop({.point = point});
        Stops().SetFinish({.point = points.back()});
        Search().RunRouteSearch();
        Map().ShowWholeMap();
        Idle();
    }

    IRoutePath& Path() const { return *Map().GetRouteGraphic()->GetPath(); }
    IRoutePath::Points Line() const { return Path().GetLine(0).points; }

    std::wstring Letters() const {
        std::wstring letters;
        for (const LetteredPoint& point : GetLetteredPoints(Path()))
            letters += point.letters;
        return letters;
    }

    /// Within the marker of a route point.
    POINT OnMarker(tagGeoPoint point) const { return {OnScreen(point).x, OnScreen(point).y - 12}; }

    void PressAndMove(POINT from, POINT to) {
        drive.MoveMouse(from);
        drive.PressButton();
        drive.MoveMouse(to);
    }

    void Release() {
        drive.ReleaseButton();
        Idle();
    }

    static constexpr int kNear = 1400;

    /// A place on the screen, near kSouth, and the address of the house that is drawn there.
    std::pair<POINT, std::wstring> FindRoofOverAnotherHouse() const {
        Show(kSouth, kNear);
        LocationResolver& resolver = context->GetLocationResolver();
        const POINT middle = OnScreen(kSouth);
        for (int y = middle.y - 150; y < middle.y + 150; y += 5)
            for (int x = middle.x - 150; x < middle.x + 150; x += 5) {
                POINT pixel{x, y};
                ScreenToClient(Map().Handle(), &pixel);
                const tagGeoPoint place = jqMap::DeviceToMap(*jqMap::TransformOf(View()), pixel);
                const auto drawn = resolver.ResolveAtPoint(place, LocationResolver::Mode::Identify);
                const auto onGround = resolver.ResolveAtPoint(place, LocationResolver::Mode::NearestNamed);
                if (drawn.name.find(L", ") != drawn.name.npos && onGround.name.find(L", ") != onGround.name.npos &&
                    drawn.name != onGround.name)
                    return {{x, y}, drawn.name};
            }
        return {};
    }

    double PixelsBetween(tagGeoPoint a, tagGeoPoint b) const {
        return jqMap::TransformOf(View())->MapLengthToDevice(jqMap::PointDistance(a, b));
    }
};

TEST_F(RouteOnMap, DraggingTheFinishPreviewsAndThenMovesItAlone) {
    Drive({kWest, kSouth});
    const IRoutePath::Points found = Line();

    PressAndMove(OnMarker(kSouth), OnMarker(kNorth));
    drive.Advance(499);
    EXPECT_EQ(Line(), found);
    drive.Advance(1);
    EXPECT_NE(Line(), found);
    EXPECT_THAT(ListedPoints(), ElementsAre(kWest, kSouth));

    Release();
    EXPECT_EQ(ListedPoints().front(), kWest);
    EXPECT_LT(PixelsBetween(ListedPoints().back(), kNorth), 2);
    EXPECT_EQ(Path().GetPoint(1)->place, ListedPoints().back());
}

TEST_F(RouteOnMap, APointThatIsNotMovedKeepsItsPlaceAndTheNameThatTheUserChose) {
    for (const bool byCar : {true, false}) {
        Drive({kWest, kSouth});
        Stops().SetStopPoint(0, kWest, L"Дача", L"Моя дача");
        if (!byCar)
            Stops().SetTransportType(RouteStopList::kPublicTransport);
        Search().RunRouteSearch();
        Idle();

        PressAndMove(OnMarker(kSouth), OnMarker(kSouth));
        Release();
        EXPECT_THAT(ListedPoints(), ElementsAre(kWest, kSouth));

        PressAndMove(OnMarker(kSouth), OnMarker(kNorth));
        Release();
        EXPECT_NE(ListedPoints().back(), kSouth);
        EXPECT_EQ(Stops().GetEntry(0).name, L"Дача");
        EXPECT_EQ(Stops().GetEntry(0).title, L"Моя дача");
    }
}

TEST_F(RouteOnMap, WhereverTheUserPointsTheHouseThatIsDrawnThereIsMeant) {
    const auto [pixel, name] = FindRoofOverAnotherHouse();
    ASSERT_NE(name, L"");
    Map().ActivateStopTool(MapView::StopToolMode::Finish);
    drive.Click(pixel);
    Idle();
    EXPECT_EQ(Stops().GetStopTitle(-1), name);

    for (const bool byCar : {true, false}) {
        Drive({kWest, kSouth});
        if (!byCar)
            Stops().SetTransportType(RouteStopList::kPublicTransport);
        Search().RunRouteSearch();
        Show(kSouth, kNear);
        Idle();
        PressAndMove(OnMarker(kSouth), {pixel.x, pixel.y - 12});
        Release();
        EXPECT_EQ(Stops().GetStopTitle(-1), name) << byCar;

        // Its marker stands on the house's ground, over which another roof may be drawn.
        const tagGeoPoint ground = ListedPoints().back();
        PressAndMove(OnMarker(ground), OnMarker(ground));
        Release();
        EXPECT_EQ(Stops().GetStopTitle(-1), name) << byCar;
    }
}

TEST_F(RouteOnMap, DraggingTheLineMakesAViaPointThatStaysWithItsLeg) {
    Drive({kWest, kSouth});
    const IRoutePath::Points direct = Line();

    PressAndMove(OnScreen(direct[direct.size() / 2]), OnScreen(kNorth));
    drive.Advance(500);
    EXPECT_NE(Line(), direct);
    EXPECT_THAT(Path().GetPriorityPoints(0), SizeIs(0)) << "a preview keeps nothing";

    Release();
    ASSERT_THAT(Path().GetPriorityPoints(0), SizeIs(1));
    const tagGeoPoint via = Path().GetPriorityPoints(0).front();
    EXPECT_LT(PixelsBetween(via, kNorth), 20);
    EXPECT_EQ(Path().HitTestLine(Line().front(), 1)->position, (IRoutePath::PriorityPosition{0, 0}));
    EXPECT_EQ(Path().HitTestLine(Line().back(), 1)->position, (IRoutePath::PriorityPosition{0, 1}));

    ASSERT_TRUE(Path().MovePoint({.point = {kSouth.x - 3000, kSouth.y}}, 1, true));
    EXPECT_THAT(Path().GetPriorityPoints(0), ElementsAre(via));

    constexpr tagGeoPoint kWhereTheCarTurnsRound{524245, 579157};
    ASSERT_TRUE(Path().InsertPriority(kWhereTheCarTurnsRound, {0, 1}, true));
    EXPECT_EQ(Path().HitTestLine(Line().back(), 1)->position, (IRoutePath::PriorityPosition{0, 2}));
}

// Another thread may be reading them.
TEST_F(RouteOnMap, AnEndIsDraggedWithoutReadingTheRoads) {
    VeskData::table_set_content tables;
    constexpr std::uint32_t kUnreadable = 0xFFFFFFFF;
    tables.table("route_edge").add_row({{"length", kUnreadable}});
    OpenTownMapWith(std::move(tables));
    const auto path = Map().GetTransportRoutePath(true, true, true);
    path->SetPoint(1, kSouth);
    Map().ShowWholeMap();

    drive.MoveMouse(OnMarker(kSouth));
    drive.PressButton();
    POINT place = OnMarker(kNorth);
    ScreenToClient(Map().Handle(), &place);
    EXPECT_NO_THROW(Map().GetRouteGraphic()->ProcessMessage(WM_MOUSEMOVE, MK_LBUTTON, MAKELPARAM(place.x, place.y)));
    drive.Advance(500);
    EXPECT_LT(PixelsBetween(path->GetPoint(1)->place, kNorth), 2);
}

TEST_F(RouteOnMap, ADropFarFromAnyRoadBringsBackTheRouteThatWasFound) {
    Drive({kWest, kSouth});
    const auto path = Map().GetCarRoutePath(false, false);
    const auto found = path->GetDirections();

    ASSERT_TRUE(path->InsertPriority(kNorth, {}, false));
    EXPECT_FALSE(path->InsertPriority({-9000000, -9000000}, {}, true));
    EXPECT_EQ(path->GetDirections(), found);
    EXPECT_EQ(context->GetCity().GetCarRouter()->GetRoute(), found);
}

TEST_F(RouteOnMap, TheNeighbourOfARemovedEndTakesItsPart) {
    Drive({kWest, kNorth, kSouth});
    EXPECT_EQ(Letters(), L"ABC");
    EXPECT_EQ(Search().HitTestStop(kNorth), 1);
    EXPECT_EQ(Search().HitTestStop({kNorth.x, kNorth.y + 5000}), -1) << "the marker stands above its point";

    EXPECT_FALSE(Path().RemovePoint(3));
    EXPECT_TRUE(Path().RemovePoint(0));
    EXPECT_THAT(ListedPoints(), ElementsAre(kNorth, kSouth));

    EXPECT_TRUE(Path().RemovePoint(0));
    Search().RunRouteSearch();
    EXPECT_EQ(Letters(), L"B");
    EXPECT_EQ(Path().GetPoint(0)->kind, RoutePointKind::Finish);
}

TEST_F(RouteOnMap, AMarkedDirectionIsDrawnOverTheRoute) {
    Drive({kWest, kSouth});
    const auto directions = Map().GetCarRoutePath(false, false)->GetDirections();
    directions->AddMark(0);
    directions->AddMark(1);
    Map().RefreshRoute();

    EXPECT_TRUE(Path().GetPoint(0)->selected);
    EXPECT_FALSE(Path().GetPoint(1)->selected);
    ASSERT_EQ(Path().GetLineCount(), 2);
    EXPECT_TRUE(Path().GetLine(1).highlighted);
    EXPECT_EQ(Path().GetLine(1).points.front(), Line().front());
    EXPECT_FALSE(Map().GetTransportRoutePath(false, false, false));
}

TEST_F(RouteOnMap, ALineOfTransportIsShownWithItsStopsUntilTheSelectionIsCleared) {
    context->GetMapObjectInfoActions().ShowTransportRoute(1, false, false);
    const auto path = Map().GetTransportRoutePath(false, false, false);
    EXPECT_TRUE(Map().GetVisibleExtent().BoundsCover(path->GetExtent()));
    EXPECT_THAT(path->GetLineCount(), testing::AllOf(testing::Ge(1), testing::Le(2)));

    const IRoutePath::Points stops = path->GetStopPoints(false);
    ASSERT_GT(stops.size(), 2u);
    const auto [layer, objectId] = path->GetStopFeature(stops[1]);
    constexpr int kHidesLayerOfStops = 40000;
    Show(stops[1], kHidesLayerOfStops);
    EXPECT_EQ(View().FindThingAt(stops[1]).object, (jqMap::FoundObject{layer->GetId(), objectId}));
    path->AddRoutePart(layer->GetId(), objectId, true);
    path->AddRoutePart(layer->GetId(), 999999, true);
    EXPECT_THAT(path->GetStopPoints(true), ElementsAre(stops[1]));
    EXPECT_THAT(path->GetStopPoints(false), SizeIs(stops.size() - 1));

    path->SetPoint(1, kSouth);
    Map().ClearSelection(false);
    EXPECT_TRUE(Map().CanClearSelection());
    Map().ClearSelection(true);
    EXPECT_FALSE(Map().CanClearSelection());
    EXPECT_EQ(Letters(), L"B");
}

TEST_F(RouteOnMap, TheToolSetsOneEndAndEscNone) {
    using enum MapView::StopToolMode;
    Map().ShowWholeMap();
    Map().ActivateStopTool(Start);
    SetFocus(Map().Handle());
    drive.TapKey(VK_ESCAPE);
    EXPECT_FALSE(Map().IsStopToolActive(Start));
    EXPECT_TRUE(Stops().IsEmpty());

    Map().ActivateStopTool(Finish);
    EXPECT_TRUE(Map().IsStopToolActive(Finish));
    EXPECT_FALSE(Map().IsStopToolActive(Start));
    drive.Click(OnScreen(kSouth));
    Idle();
    EXPECT_TRUE(Stops().IsStopEmpty(0));
    EXPECT_LT(PixelsBetween(ListedPoints().back(), kSouth), 2);
    EXPECT_EQ(Map().GetCurrentToolId(), jqMap::kToolIdentify);
}

TEST_F(RouteOnMap, TheLinksOfACalloutSetTheEnds) {
    Stops().ResetToCarType();
    const auto follow = [&](const wchar_t* controller, std::uint32_t house, const wchar_t* action) {
        const Callout callout = OpenCallout("UMLRHOUS", house);
        const Tab tab = ActiveTab(callout);
        Tell(Controller(controller), &VeskCore::IMapInfoController::Fill, Feature("UMLRHOUS", house), tab);
        EXPECT_THAT(HtmlOf(tab), testing::HasSubstr(action));
        Tell(Controller(controller), &VeskCore::IMapInfoController::OnTabAction, tab, action);
    };
    follow(kSightControllerTag, kHouseWithSights, L"find_direction:to");
    EXPECT_TRUE(Stops().IsStopEmpty(0));
    follow(kDefaultControllerTag, kHouseWithManyFirms, L"find_direction:from");

    EXPECT_EQ(Stops().GetStopTitle(0), L"Брусничный проезд, 7");
    EXPECT_EQ(Letters(), L"AB");
}

} // namespace
