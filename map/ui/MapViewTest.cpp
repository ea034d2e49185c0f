#include "app/view/options/RuntimeOptions.h"
#include "city/City.h"
#include "city/NamedLayerList.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/rubrics/rubric_tables.h"
#include "map/engine/geometry/RepresentativePoint.h"
#include "map/engine/project/JQBaseObjLayerImpl.h"
#include "map/ui/layers/LayerKeys.h"
#include "map/ui/testing/MapCities.h"
#include "map/ui/testing/MapWindowFixture.h"
#include "map/view/tools/IJQTool.h"

namespace {

using namespace jqMap;
using testing::ElementsAre;
using testing::IsEmpty;
using Testing::OpenCity;

class MapViewTest : public MapWindowFixture {
protected:
    using Found = std::pair<std::string, std::uint32_t>;

    /// Settings are shared by the tests of one process.
    ~MapViewTest() override {
        Close();
        RegDeleteTreeW(HKEY_CURRENT_USER, L"Software\\Kestra\\Vesk");
    }

    void Close() { context.reset(); }
    void Restart() {
        Close();
        context = OpenCity(Testing::SampleTownPath());
    }

    bool ShowsWholeMap() const { return std::abs(View().GetCurrentScale() - View().GetMaxScale()) < 100; }
    GeoObject Object(std::string_view tag, std::uint32_t id) const { return *Layer(tag).GetObject(id); }
    bool IsInView(std::string_view tag, std::uint32_t id) const {
        return Map().GetVisibleExtent().BoundsCover(Object(tag, id));
    }

    std::vector<Found> Selected() const {
        std::vector<Found> found;
        for (const auto& [key, object] : Map().GetProject().GetSelectionSet().GetSelections().front().GetObjects())
            found.emplace_back(Map().GetProject().GetLayerById(key.first)->GetCode(), key.second);
        return found;
    }

    Found ClickOn(tagGeoPoint point) {
        View().CloseCalloutsByName("", false, true);
        drive.Advance(GetDoubleClickTime() + 1);
        drive.Click(OnScreen(point));
        int layerId = 0;
        std::uint32_t objectId = 0;
        if (!View().GetIdentified(&layerId, &objectId))
            return {};
        return {RepresentativeLayer(*Map().GetProject().GetLayerById(layerId)).GetCode(), objectId};
    }

    /// Of the objects whose bounds lie within the reach.
    GeoObject Nearest(std::string_view tag, tagGeoPoint point, int reach) const {
        GeoObject nearest;
        const GeoRect area(PointSub(point, {reach, reach}), PointAdd(point, {reach, reach}));
        Layer(tag).QueryObjects(area, [&](const GeoObject& object) {
            if (nearest.IsEmpty() || object.DistanceToPoint(point, kToArea) < nearest.DistanceToPoint(point, kToArea))
                nearest = object;
        });
        return nearest;
    }
};

TEST_F(MapViewTest, TheMapComesBackAsItWasLeftAlsoAfterManyStarts) {
    drive.ResizeWindow(Frame().Handle(), {1500, 900});
    const tagGeoPoint place = CentreOf(Object(MapView::m_cstrLayNameHouse, 50));
    Show(place, 4000);

    for (int start = 0; start < 5; ++start) {
        Restart();
        EXPECT_NEAR(View().GetCurrentScale(), 4000, 2) << start;
        EXPECT_LT(PointDistance(Centre(), place), 100) << start;
        // Every other session moves the map a little, and so stores it anew.
        if (start % 2 == 0)
            View().ShiftBy(10, 0, false);
    }
}

TEST_F(MapViewTest, EachCityKeepsItsOwnExtentWhichMayBeNegative) {
    TestMap map;
    jqcmp::JQTableWriter west("WEST", {{"OID", jqcmp::kFieldOid}, {"shape", jqcmp::kFieldShape}});
    west.AddRow({1, TestMap::House({-500000, -500000})});
    map.extra.AddTable(west);
    const auto other = Testing::WriteCity("west.jqdat", map.Write());

    Restart();
    Show(CentreOf(Object(MapView::m_cstrLayNameHouse, 50)), 4000);
    context = OpenCity(other);
    EXPECT_TRUE(ShowsWholeMap());
    Show({-200000, -100000}, 7000);

    Close();
    context = OpenCity(other);
    EXPECT_NEAR(View().GetCurrentScale(), 7000, 2);
    EXPECT_LT(PointDistance(Centre(), {-200000, -100000}), 100);
    Restart();
    EXPECT_NEAR(View().GetCurrentScale(), 4000, 2);
}

TEST_F(MapViewTest, ABadStoredExtentGivesASoundMap) {
    const std::wstring city = context->GetCity().GetDataFile().get_header().name;
    Close();
    Testing::StoreExtent(city, {2'000'000'000, -2'000'000'000, 2'100'000'000, -1'900'000'000});
    Restart();
    EXPECT_TRUE(ShowsWholeMap());

    const GeoRect full = Map().GetFullExtent();
    Close();
    Testing::StoreExtent(city, {2'000'000'000, full.y1, 2'100'000'000, full.y1 + 50'000});
    Restart();
    EXPECT_TRUE(Map().GetVisibleExtent().BoundsMeet(full));
    EXPECT_GE(View().GetCurrentScale(), View().GetMinScale() - 1);

    Close();
    VeskCommon::OpenSettingsKeyWrite(city + L"\\map")->DeleteValue(L"MapYMin");
    Restart();
    EXPECT_TRUE(ShowsWholeMap());
}

TEST_F(MapViewTest, SelectingReplacesAndZoomsByTheKindOfLayer) {
    const auto scaleAfter = [&](const char* tag, bool zoom) {
        Map().ShowWholeMap();
        Map().SelectObjects(tag, 1, zoom);
        EXPECT_THAT(Selected(), ElementsAre(Found(tag, 1)));
        EXPECT_TRUE(IsInView(tag, 1)) << tag;
        return View().GetCurrentScale();
    };
    EXPECT_NEAR(scaleAfter(MapView::m_cstrLayNameHouse, true), 5000, 2);
    EXPECT_NEAR(scaleAfter(MapView::m_cstrLayNameSight, true), 2500, 2);
    EXPECT_GE(scaleAfter(MapView::m_cstrLayNameEstate, true), Layer(MapView::m_cstrLayNameEstate).GetMinScale() - 2)
        << "never nearer than the layer is drawn";
    scaleAfter(MapView::m_cstrLayNameHouse, false);
    EXPECT_TRUE(ShowsWholeMap());

    Map().SelectObjects("NOLAYER", 1, true);
    EXPECT_THAT(Selected(), IsEmpty());
    EXPECT_TRUE(ShowsWholeMap());
    EXPECT_EQ(View().SetSelectionFlags(0, 0) & kSelectionAdds, 0u);
}

TEST_F(MapViewTest, WithoutScalesTheMapMovesOrZoomsOutButNeverIn) {
    constexpr const char* kHouses = MapView::m_cstrLayNameHouse;
    Show(CentreOf(Object(kHouses, 300)), 1500);
    Map().SelectObjects(kHouses, 1, false);
    EXPECT_TRUE(IsInView(kHouses, 1));
    EXPECT_NEAR(View().GetCurrentScale(), 1500, 2);

    const std::uint32_t apart[] = {1, 300, 999999};
    Map().SelectObjectVector(kHouses, apart, false);
    EXPECT_EQ(Selected().size(), 2u);
    EXPECT_TRUE(IsInView(kHouses, 1) && IsInView(kHouses, 300));

    Map().ShowWholeMap();
    Map().ZoomToSelection(6000, 5000);
    EXPECT_TRUE(ShowsWholeMap()) << "scales in the wrong order count as none";
}

TEST_F(MapViewTest, NamedLayersTurnTheDirectorysKeysIntoObjects) {
    constexpr int kStreets = 5, kHouses = 6;
    const MapView::NamedLayerObject objects[] = {{2, kStreets}, {3, 0}, {4, 99}, {7, kHouses}};
    Map().SelectNamedLayerObjects(objects, true);
    EXPECT_THAT(Selected(), ElementsAre(Found("UMLRULIC", 2), Found("UMLRHOUS", 7)));

    EXPECT_EQ(Map().GetNamedLayerObjectId("UMLRHOUS", 10), 16 * 10 + kHouses);
    EXPECT_EQ(Map().GetNamedLayerObjectId("NOLAYER", 10), 0);
    EXPECT_EQ(OpenCity(Testing::WriteCity("bare.jqdat"))->GetCity().GetNamedLayers().GetCount(), 0);
}

TEST_F(MapViewTest, ARubricShowsItsLogosAndNoOtherRubrics) {
    const auto& rubrics = *context->GetCity().GetDataFile().get_tables().get<VeskData::tbl_rub3>();
    std::vector<std::uint32_t> withLogos;
    for (std::uint32_t row = 1; row <= rubrics.table_row_count(); ++row)
        if (rubrics.logo_layer(row) != 0)
            withLogos.push_back(row);
    ASSERT_GE(withLogos.size(), 2u);
    const auto shownLayers = [&] {
        std::vector<std::uint32_t> ids;
        for (const auto& layer : Layer("LOGO").GetSubLayers())
            if (layer->IsVisible(false) && Layer("LOGO").IsVisible(false))
                ids.push_back(layer->GetId());
        return ids;
    };

    Map().ShowRubricLogos(withLogos[0]);
    Map().ShowRubricLogos(withLogos[1]);
    EXPECT_THAT(shownLayers(), ElementsAre(rubrics.logo_layer(withLogos[1])));

    Map().HideLogos();
    EXPECT_FALSE(Map().LogosVisible());
    Map().ShowRubricLogos(0);
    EXPECT_THAT(shownLayers(), IsEmpty());
    EXPECT_TRUE(Layer("LOGOALLR").IsVisible(false));
}

TEST_F(MapViewTest, HousesAreRaisedInEveryOpenCityThatAllowsIt) {
    const auto twin = OpenCity(Testing::SampleTownPath());
    const auto flatCity = OpenCity(Testing::WriteCity("flat.jqdat"));
    const auto isRaised = [](BaseViewThreadContext& city) {
        return city.GetCity().GetMapProject().GetLayerByName(MapView::m_cstrLayNameHouse)->Is3D();
    };

    for (const bool on : {false, true}) {
        context->GetRuntimeOptions()->GetMapPseudo3D()->Set(on);
        EXPECT_EQ(isRaised(*context), on);
        EXPECT_EQ(isRaised(*twin), on);
        EXPECT_FALSE(isRaised(*flatCity));
    }
}

TEST_F(MapViewTest, TheOptionsReachTheEngine) {
    RuntimeOptions& options = *context->GetRuntimeOptions();
    const std::tuple<IOptionValueT<bool>*, int, bool> switches[] = {
        {options.GetMapMouseWheelInv(), kParamInvertWheel, false},
        {options.GetMapZoomFromCenter(), kParamFreeZoomRect, true},
        {options.GetSmoothPan(), kParamBitmapPanning, true},
        {options.GetSmoothPosChange(), kParamAnimatedNavigation, false},
    };
    for (const auto& [option, parameter, inverted] : switches)
        for (int turn = 0; turn < 2; ++turn) {
            EXPECT_EQ(Map().GetProject().GetParam(parameter), option->Get() != inverted) << parameter;
            option->Set(!option->Get());
        }
}

TEST_F(MapViewTest, FoundAndClickedHousesHaveTheUsersColoursOnTheMapsOwnGround) {
    constexpr COLORREF kFound = RGB(0, 0, 255), kClicked = RGB(0, 200, 0);
    const auto colourAt = [&](POINT place) {
        Idle();
        const HDC dc = GetDC(Map().Handle());
        ScreenToClient(Map().Handle(), &place);
        const COLORREF colour = GetPixel(dc, place.x, place.y);
        ReleaseDC(Map().Handle(), dc);
        return colour;
    };
    context = OpenCity(Testing::WriteCity("plain.jqdat"));
    context->GetRuntimeOptions()->GetMapColorSelectionDefault()->Set(kFound);
    context->GetRuntimeOptions()->GetMapColorIdentify()->Set(kClicked);
    const tagGeoPoint roof = PointAdd(TestMap::kHouse, {-2000, 1000});

    Map().SelectObjects(MapView::m_cstrLayNameHouse, TestMap::kHouseId, true);
    const COLORREF found = colourAt(OnScreen(roof));
    EXPECT_GT(GetBValue(found), GetRValue(found));
    EXPECT_EQ(colourAt(OnScreen(PointAdd(roof, {-4000, 0}))), TestMap::kGround);

    ClickOn(TestMap::kHouse);
    View().CloseCallouts();
    const COLORREF clicked = colourAt(OnScreen(roof));
    EXPECT_GT(GetGValue(clicked), std::max(GetRValue(clicked), GetBValue(clicked)));
}

TEST_F(MapViewTest, BesideAStopAClickFindsTheHouseOrTheStreetThatIsUnderIt) {
    const tagGeoPoint stop = Object(MapView::m_cstrLayNameStop, 3).GetMin();
    const GeoObject house = Nearest(MapView::m_cstrLayNameHouse, stop, 10000);
    const tagGeoPoint roof = ObjectRepresentativePoint(house);
    const GeoObject street = Nearest(MapView::m_cstrLayNameStreet, roof, 10000);
    tagGeoPoint road{};
    street.DistanceToPoint(roof, kToArea, &road);
    Map().HideLogos();

    for (const int scale : {1400, 10000})
        for (const bool raised : {false, true}) {
            SCOPED_TRACE(testing::Message() << "1:" << scale << (raised ? " raised" : " flat"));
            Map().SetHouses3D(raised);
            Show(stop, scale);
            EXPECT_EQ(ClickOn(roof), Found("UMLRHOUS", house.GetObjectId()));
            EXPECT_EQ(ClickOn(road), Found("UMLRULIC", street.GetObjectId()));
        }
    Show(stop, 1400);
    EXPECT_EQ(ClickOn(stop), Found("UMLROSTP", 3));
}

TEST_F(MapViewTest, ASightInAHouseIsClickedWhereItsMarkerStands) {
    GeoObject sight;
    Layer(MapView::m_cstrLayNameSight).QueryObjects(Map().GetFullExtent(), [&](const GeoObject& object) {
        if (object.GetParts().front().HasHeight())
            sight = object;
    });
    ASSERT_FALSE(sight.IsEmpty());
    const tagGeoPoint ground = sight.GetMin();
    const tagGeoPoint roof = RaisedPoint(Map().GetProject(), ground, sight.GetParts().front().GetHeight());
    const Found found("UMLRPOIS", sight.GetObjectId());
    Map().HideLogos();
    Show(ground, 1400);

    for (const bool raised : {true, false}) {
        Map().SetHouses3D(raised);
        EXPECT_EQ(ClickOn(raised ? roof : ground), found);
        EXPECT_NE(ClickOn(raised ? ground : roof), found);
    }
}

TEST_F(MapViewTest, AClickOnASightEndsTheSelectionOfSights) {
    Map().BeginSelectionBatch();
    Map().SelectFeature(Map().GetLayerId(MapView::m_cstrLayNameSight), 2);
    Map().SelectFeature(Map().GetLayerId(MapView::m_cstrLayNameHouse), 2);
    Map().EndSelectionBatch();
    Map().HideLogos();

    const tagGeoPoint sight = Object(MapView::m_cstrLayNameSight, 1).GetMin();
    Show(sight, 2000);
    EXPECT_EQ(ClickOn(sight), Found("UMLRPOIS", 1));
    EXPECT_THAT(Selected(), ElementsAre(Found("UMLRHOUS", 2)));
}

/// The test map with one byte changed, so that it opens, but its houses cannot be read.
std::vector<std::uint8_t> MapWithDamagedHouses() {
    const std::vector<std::uint8_t> sound = TestMap().Write();
    for (std::size_t at = 0; at < sound.size(); ++at) {
        std::vector<std::uint8_t> bytes = sound;
        bytes[at] ^= 0xFF;
        jqcmp::JQDBTable* houses = nullptr;
        try {
            jqcmp::JQDatabase map;
            map.OpenFromMemory(bytes);
            map.GetExtent();
            houses = map.FindTable(MapView::m_cstrLayNameHouse);
            if (houses)
                houses->GetShape(TestMap::kHouseId);
        } catch (const std::exception&) {
            if (houses)
                return bytes;
        }
    }
    return {};
}

// Without a test drive, a message box prints its text and is answered at once.
TEST(MapViewWithDamagedData, AClickIsToldOnceAndTheWindowWorksOn) {
    const auto city = OpenCity(Testing::WriteCity("damaged.jqdat", MapWithDamagedHouses()));
    MapView& map = city->GetMapView();
    const auto boxesAtClickOn = [&](tagGeoPoint point) {
        testing::internal::CaptureStderr();
        map.GetView().FlashObject(point, 5000, {.animate = false});
        const POINT place = MapToDevice(*TransformOf(map.GetView()), point);
        SendMessageW(map.Handle(), WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(place.x, place.y));
        SendMessageW(map.Handle(), WM_LBUTTONUP, 0, MAKELPARAM(place.x, place.y));
        UpdateWindow(map.Handle());
        return testing::internal::GetCapturedStderr();
    };

    const std::string told = boxesAtClickOn(TestMap::kHouse);
    const std::string text = "Не удалось прочитать данные карты";
    EXPECT_THAT(told, testing::HasSubstr(text));
    EXPECT_EQ(told.find(text), told.rfind(text));
    EXPECT_TRUE(map.GetView().HasDrawingFailed());

    EXPECT_EQ(boxesAtClickOn({700000, 100000}), "");
    EXPECT_TRUE(map.CanClearSelection());
}

} // namespace
