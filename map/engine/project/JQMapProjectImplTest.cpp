#include "map/engine/project/JQMapProjectImpl.h"

#include "core/file/FileView.h"
#include "map/engine/data/testing/CountingStream.h"
#include "map/engine/data/writer/JQDatabaseWriter.h"
#include "map/engine/device/JQRaster.h"
#include "map/engine/project/Identify.h"
#include "map/engine/project/JQObjectFactory.h"
#include "map/engine/project/LabelLayout.h"
#include "map/engine/project/MapPicture.h"
#include "map/engine/project/MarkerPile.h"
#include "map/engine/project/ProjectXml.h"
#include "map/engine/project/RasterLayer.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

namespace jqMap {
namespace {

using namespace jqcmp;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr COLORREF kGround = RGB(0xF0, 0xE0, 0xD0), kCasing = RGB(90, 90, 90), kLane = RGB(255, 255, 255),
                   kAvenue = RGB(255, 200, 0), kRoof = RGB(200, 100, 50), kInk = RGB(0, 0, 255);
enum LayerId { kStreets = 1, kLanes, kAvenues, kHouses, kSights, kPaths = 8, kStops, kMarked };

constexpr std::string_view kDescription = R"(<project yAsis="4" StartScale="5000" background="F0E0D0">
  <Table code="UMLRHOUS" namefield="name"><fields>
    <FIELD name="name" visible="YES"/><field name="OID" visible="on"/></fields></Table>
  <LAYER id="1" code="UMLRULIC" labelfield="name" text="1">
    <layer id="2" code="LANES" line="1" maxscale="8000"/><layer id="3" line="2" labelrank="1"/>
  </LAYER>
  <layer id="4" code="UMLRHOUS" area="1" pseudo3dmaxscale="4000"/>
  <Raster_Marker_Layer id="5" code="Sight" LegendIconPath=""/>
  <logolayer id="6" code="LOGO"/><layers id="7" code="UNKNOWN"/>
  <layer id="8" code="PATHS" line="3"/><layer id="9" code="STOPS" point="1"/>
  <layer id="10" code="MARKED" point="1" text="1" labelfield="name" selectiononly="1"/>
</project>)";

GeoObject Shape(int layer, int type, std::vector<tagGeoPoint> metres, int height = 0) {
    for (tagGeoPoint& point : metres)
        point = PointScale(point, 100);
    GeoComplex part(type, std::move(metres), type == kPartRing ? kOuterRing : 0);
    part.SetHeight(height * 100);
    GeoObject object(std::move(part));
    object.SetLayerCode(layer);
    return object;
}

std::vector<std::uint8_t> MakeSymbols() {
    GraphLib library;
    library.Add(TGraphObject::MakeLine(1, "lane", {PS_SOLID, 20, kLane, {4, kCasing}}));
    library.Add(TGraphObject::MakeLine(2, "avenue", {PS_SOLID, 30, kAvenue, {4, kCasing}}));
    library.Add(TGraphObject::MakeLine(3, "path", {PS_DASH, 3, kInk}));
    library.Add(TGraphObject::MakeArea(1, "house", EdgedAreaSymbol::Solid(kRoof, 0)));
    library.Add(TGraphObject::MakeText(1, "name", {L"Arial", 40, kInk}));
    return library.Save();
}

/// Four kilometres square: avenues from west to east, lanes from north to south every 200 m, a house, a sight, a path.
/// The southern avenues have one name.
std::vector<std::uint8_t> MakeMap() {
    const std::vector<JQFieldDescription> fields{
        {"OID", kFieldOid}, {"name", kFieldString, L"Название"}, {"shape", kFieldShape}};
    JQTableWriter streets("UMLRULIC", fields), houses("UMLRHOUS", fields), sights("Sight", fields),
        paths("PATHS", fields), stops("STOPS", fields), marked("MARKED", fields);
    for (int i = 0; i <= 20; ++i) {
        const std::wstring avenue = i < 12 ? std::to_wstring(i) + L"-й проспект" : L"Проспект Мира";
        streets.AddRow({100 + i, avenue, Shape(kAvenues, kPartPolyline, {{4000, i * 200}, {0, i * 200}})});
        streets.AddRow({200 + i, L"Тихий переулок", Shape(kLanes, kPartPolyline, {{i * 200, 0}, {i * 200, 4000}})});
    }
    houses.AddRow({7, L"12а", Shape(kHouses, kPartRing, {{2050, 2100}, {2090, 2100}, {2090, 2120}, {2050, 2120}}, 40)});
    for (int x = 800; x < 3400; x += 300)
        houses.AddRow(
            {x, L"", Shape(kHouses, kPartRing, {{x, 1014}, {x + 100, 1014}, {x + 100, 1034}, {x, 1034}}, 25)});
    sights.AddRow({9, L"Часы", Shape(kSights, kPartPoints, {{1900, 1900}})});
    stops.AddRow({12, L"", Shape(kStops, kPartPoints, {{2070, 2110}})});
    marked.AddRow({13, L"", Shape(kMarked, kPartPoints, {{2170, 2110}})});
    marked.AddRow({14, L"Дуб", Shape(kMarked, kPartPoints, {{3900, 3900}})});
    sights.AddRow({14, L"Дуб", Shape(kSights, kPartPoints, {{3900, 3900}})});
    paths.AddRow({11, L"", Shape(kPaths, kPartPolyline, {{2450, 0}, {2480, 4000}})});
    JQDatabaseWriter map;
    for (const JQTableWriter* table : {&streets, &houses, &sights, &paths, &stops, &marked})
        map.AddTable(*table);
    map.AddEntry("_PROJECT", kDescription);
    map.AddEntry("_GRAPHLIB", MakeSymbols());
    return map.Finish();
}

std::shared_ptr<JQRaster> Square(COLORREF colour) {
    const std::vector<DWORD> pixels(100, 0xFF000000 | RGB(GetBValue(colour), GetGValue(colour), GetRValue(colour)));
    const HBITMAP bitmap = CreateBitmap(10, 10, 1, 32, pixels.data());
    auto raster = std::make_shared<JQRaster>(bitmap);
    DeleteObject(bitmap);
    return raster;
}

class MapProject : public testing::Test {
protected:
    MapProject() {
        JQObjectFactory factory;
        project.GetDatabase().OpenFromMemory(MakeMap());
        project.Load(factory);
        picture.emplace(project, SIZE{900, 600});
        Show(3000);
    }

    void Show(int scale, tagGeoPoint centre = {200000, 200000}) {
        picture->Show(centre, scale);
        picture->Draw(false);
    }

    POINT PixelOf(int x, int y) {
        const tagGeoPoint point{x * 100, y * 100};
        return *picture->GetDevice().GetTransform()->SetSinglePart(&point, 1);
    }

    COLORREF ColourAt(int x, int y) {
        picture->Draw(false);
        return GetPixel(picture->GetDC(), PixelOf(x, y).x, PixelOf(x, y).y);
    }

    std::vector<FoundObject> FoundAt(int x, int y) {
        std::vector<FoundObject> found(4);
        found.resize(IdentifyAtPoint(project, picture->GetDevice(), {x * 100, y * 100}, 200, found));
        return found;
    }

    /// The pixels of names and dashes within a part of the map, counted from its corner.
    std::set<std::pair<int, int>> InkWithin(const GeoRect& metres) {
        const POINT from = PixelOf(metres.x1, metres.y1), to = PixelOf(metres.x2, metres.y2);
        std::set<std::pair<int, int>> ink;
        for (int y = from.y; y < to.y; ++y)
            for (int x = from.x; x < to.x; ++x)
                if (const COLORREF colour = GetPixel(picture->GetDC(), x, y); GetBValue(colour) > GetRValue(colour))
                    ink.emplace(x - from.x, y - from.y);
        return ink;
    }

    /// Draws the map with no other name than that of a street from west to east, and finds its pixels on the street.
    std::set<std::pair<int, int>> DrawNameAlong(int from, int to, const std::vector<GeoObject>& symbols = {},
                                                int symbolRank = 5, const RECT& marker = {},
                                                const std::vector<GeoObject>& neighbours = {},
                                                const char* theirName = "A name too long to be written anywhere") {
        project.SetLabelsShown(false);
        picture->Draw(false);
        LabelLayout labels(project);
        labels.Begin(picture->GetDevice(), 0, {&marker, 1});
        project.GetLayerById(kSights)->CollectLabels(picture->GetDevice(), labels);
        for (const GeoObject& symbol : symbols)
            labels.AddSymbols(symbol, 10, symbolRank);
        const GeoObject street = Shape(kAvenues, kPartPolyline, {{from, 1900}, {to, 1900}});
        labels.Add(street, "Main", {.textCode = 1, .rank = 5, .pointReach = 0, .raised = false});
        for (const GeoObject& neighbour : neighbours)
            if (theirName)
                labels.Add(neighbour, theirName, {.textCode = 1, .rank = 6});
            else
                labels.KeepNamesOnLines();
        labels.SeekPlaces();
        labels.Draw(picture->GetDevice(), labels.LayOut(picture->GetDevice()));
        return InkWithin({from, 1896, to, 1904});
    }

    JQMapProjectImpl project;
    std::optional<MapPicture> picture;
};

TEST_F(MapProject, LoadsItsDescription) {
    EXPECT_EQ(project.GetStartScale(), 5000);
    EXPECT_EQ(project.GetLayers().size(), 6u);
    EXPECT_EQ(project.GetLayerByName("LANES"), project.GetLayerById(kLanes));
    EXPECT_EQ(project.GetLayerByName("LANES", false), nullptr);
    EXPECT_EQ(project.GetLayerByName("umlrulic"), nullptr);
    EXPECT_EQ(dynamic_cast<RasterLayer&>(*project.GetLayerById(kSights)).GetLegendIconPath(), "");
    EXPECT_THROW(RasterLayer(project).GetLegendIconPath(), std::runtime_error);
    const auto fields = project.GetObjectFields(kHouses, 7);
    ASSERT_EQ(fields.size(), 1u);
    EXPECT_EQ(fields[0].title + L"=" + fields[0].value, L"Название=12а");
    EXPECT_EQ(project.GetObject(kHouses, 8), nullptr);
}

TEST_F(MapProject, RoadsJoinAtCrossings) {
    project.SetLabelsShown(false);
    EXPECT_EQ(ColourAt(1900, 2100), kGround);
    EXPECT_EQ(ColourAt(1900, 2005), kCasing);
    for (int y = 1990; y <= 2010; ++y)
        EXPECT_THAT(ColourAt(2000, y), testing::AnyOf(kLane, kAvenue)) << y;
    EXPECT_EQ(ColourAt(2000, 2000), kAvenue);
}

TEST_F(MapProject, HiddenLayersAreNeitherDrawnNorFound) {
    project.SetLabelsShown(false);
    EXPECT_THAT(FoundAt(2001, 1900), ElementsAre(FoundObject{kLanes, 210}));
    Show(9000);
    EXPECT_EQ(ColourAt(2000, 1900), kGround);
    EXPECT_THAT(FoundAt(2001, 1900), IsEmpty());
    project.GetLayerById(kAvenues)->SetVisible(false, false);
    EXPECT_EQ(project.GetLayerById(kStreets)->IsVisible(true), IJQMapLayer::kPartlyVisible);
    EXPECT_EQ(ColourAt(1900, 2000), kGround);
}

TEST_F(MapProject, SelectedAndIdentifiedObjectsTakeTheirColours) {
    project.SetLabelsShown(false);
    SelectionSetImpl& set = project.GetSelectionSet();
    set.GetLayerSelection(nullptr)->Add(kHouses, 7);
    set.GetLayerSelection(nullptr)->Add(kStreets, 210);
    set.GetLayerSelection(nullptr)->Add(kLanes, 210);
    EXPECT_EQ(set.GetCount(), 2);
    EXPECT_EQ(ColourAt(2070, 2110), RGB(255, 255, 0));
    EXPECT_EQ(ColourAt(2000, 1900), RGB(255, 255, 0));
    set.SetIdentified(project.GetObject(kHouses, 7));
    set.Clear();
    EXPECT_EQ(ColourAt(2070, 2110), RGB(255, 0, 0));
    EXPECT_EQ(ColourAt(2000, 1900), kLane);
    // As plug-ins do
    set.GetLayerSelection("identify")->Clear();
    EXPECT_FALSE(set.HasIdentified());
}

TEST_F(MapProject, AnObjectBeyondThoseThatASelectionCopiesIsDrawnAndBoundedToo) {
    project.SetLabelsShown(false);
    SelectionImpl& selection = *project.GetSelectionSet().GetLayerSelection(nullptr);
    for (std::uint32_t id = 1000; id < 6000; ++id) {
        auto filler = project.GetObject(kStreets, 210);
        filler->SetObjectId(id);
        selection.AddSelected(std::move(filler));
    }
    selection.Add(kHouses, 7);
    selection.Add(kHouses, 999);
    EXPECT_EQ(selection.GetCount(), 5001);
    EXPECT_EQ(ColourAt(2070, 2110), RGB(255, 255, 0));

    GeoRect bounds;
    ASSERT_TRUE(project.GetSelectionSet().GetBounds(bounds));
    const GeoObject& house = *project.GetLayerById(kHouses)->GetObject(7);
    EXPECT_TRUE(bounds.ContainsPoint({house.x1, house.y1}) && bounds.ContainsPoint({house.x2, house.y2}));

    selection.Remove(kHouses, 7);
    EXPECT_NE(ColourAt(2070, 2110), RGB(255, 255, 0));
    selection.AddMarked(kHouses, std::vector<std::uint32_t>{7, 999});
    EXPECT_EQ(selection.GetCount(), 5001);
    EXPECT_EQ(ColourAt(2070, 2110), RGB(255, 255, 0));
}

TEST_F(MapProject, BoundsReadOnlyTheObjectsThatMayReachBeyondThem) {
    IJQMapLayer& houses = *project.GetLayerById(kHouses);
    GeoRect bounds;
    houses.AddBounds(7, bounds);
    const GeoObject& house = *houses.GetObject(7);
    EXPECT_TRUE(bounds.IsEqual(house.GetBounds()));
    houses.AddBounds(999, bounds);
    EXPECT_TRUE(bounds.IsEqual(house.GetBounds()));

    jqcmp::JQDBTable& table = *project.GetDatabase().FindTable(houses.GetTableName());
    const jqcmp::JQRowPlace place = *table.Locate(7);
    EXPECT_TRUE(table.IsWithin(place, table.GetExtent()));
    EXPECT_FALSE(table.IsWithin(place, {house.x1, house.y1, house.x1, house.y1}));
    EXPECT_FALSE(table.IsWithin(place, GeoRect()));
}

TEST_F(MapProject, FromAfarOnlyObjectsWithOtherMarksAreLeftUncoloured) {
    SelectionImpl& selection = *project.GetSelectionSet().GetLayerSelection(nullptr);
    const auto countVisited = [&](int layerId, bool isLayerDrawn) {
        int count = 0;
        selection.VisitIn(*project.GetLayerById(layerId), project.GetExtent(), isLayerDrawn,
                          [&count](const GeoObject&) { ++count; });
        return count;
    };
    std::vector<std::uint32_t> all(5000);
    std::iota(all.begin(), all.end(), 1);
    selection.AddMarked(kStreets, all);
    EXPECT_GT(countVisited(kStreets, true), 0);
    EXPECT_EQ(countVisited(kStreets, false), 0);

    for (const std::uint32_t id : all) {
        auto filler = project.GetObject(kStreets, 210);
        filler->SetObjectId(10000 + id);
        selection.AddSelected(std::move(filler));
    }
    selection.Add(kHouses, 7);
    EXPECT_EQ(countVisited(kHouses, false), 1);
}

TEST_F(MapProject, ARaisedBuildingIsFoundOnItsRoof) {
    EXPECT_THAT(FoundAt(2085, 2072), IsEmpty());
    project.GetLayerById(kHouses)->Set3D(true, true);
    EXPECT_EQ(ColourAt(2085, 2072), kRoof);
    EXPECT_THAT(FoundAt(2085, 2072), ElementsAre(FoundObject{kHouses, 7}));
    Show(5000);
    EXPECT_EQ(ColourAt(2085, 2072), kGround);
}

TEST_F(MapProject, NamesLeaveTheRoofsThatHideTheirStreet) {
    const auto countInkOnRoofs = [this] {
        std::size_t count = 0;
        for (int x = 800; x < 3400; x += 300) {
            Show(3000, {(x + 50) * 100, 100000});
            count += InkWithin({x + 10, 991, x + 90, 1010}).size();
        }
        return count;
    };
    EXPECT_GT(countInkOnRoofs(), 300u);
    project.GetLayerById(kHouses)->Set3D(true, true);
    EXPECT_EQ(countInkOnRoofs(), 0u);
    EXPECT_GT(InkWithin({2900, 991, 3400, 1010}).size(), 200u) << "there is room between them";
}

TEST_F(MapProject, MarkersAreDrawnAndHitOnTheirPicture) {
    EXPECT_THAT(FoundAt(1901, 1901), IsEmpty());
    project.GetRasterIcons().Add("Sight", 0, Square(RGB(0, 200, 0)), Square(RGB(200, 0, 200)));
    EXPECT_EQ(ColourAt(1902, 1902), RGB(0, 200, 0));
    EXPECT_EQ(ColourAt(1906, 1900), kGround);
    EXPECT_THAT(FoundAt(1901, 1901), ElementsAre(FoundObject{kSights, 9}));
    project.GetSelectionSet().GetLayerSelection(nullptr)->Add(kSights, 9);
    EXPECT_EQ(ColourAt(1902, 1902), RGB(200, 0, 200));
}

TEST_F(MapProject, StreetsOfOneNameAreNamedApart) {
    Show(5000, {200000, 300000});
    const double metresPerPixel = picture->GetDevice().GetTransform()->DeviceLengthToMap(1) / 100;
    std::vector<std::pair<int, POINT>> letters;
    for (int street = 2600; street <= 3400; street += 200)
        for (int block = 1400; block < 2400; block += 200)
            for (const auto& [x, y] : InkWithin({block + 15, street - 8, block + 185, street + 8}))
                letters.push_back({street, {block + int(x * metresPerPixel), street}});
    EXPECT_GT(letters.size(), 200u);
    constexpr double kGap = 200, kWithinName = 40;
    for (const auto& [street, place] : letters) {
        double next = kGap; // along the street
        for (const auto& [otherStreet, other] : letters) {
            const double pixels = std::hypot(place.x - other.x, place.y - other.y) / metresPerPixel;
            if (street != otherStreet)
                ASSERT_GT(pixels, 0.95 * kGap) << place.x << ' ' << place.y << ", " << other.x << ' ' << other.y;
            else if (other.x > place.x)
                next = std::min(next, pixels);
        }
        ASSERT_TRUE(next < kWithinName || next > 0.95 * kGap) << place.x << ' ' << place.y << ": " << next;
    }
}

TEST_F(MapProject, AStreetIsNamedWhereSymbolsLeaveRoom) {
    for (int gap = 1700; gap < 2200; gap += 20) {
        std::vector<tagGeoPoint> row;
        for (int x = 0; x <= 4000; x += 5)
            if (x < gap || x > gap + 80)
                row.push_back({x, 1900});
        EXPECT_FALSE(DrawNameAlong(0, 4000, {Shape(kStops, kPartPoints, row)}).empty()) << gap;
    }
}

TEST_F(MapProject, AStreetIsNamedWhereHigherNamesLeaveRoom) {
    for (int gap = 1800; gap <= 2120; gap += 20) {
        std::vector<GeoObject> stations;
        for (int x = 1500; x <= 2500; x += 25)
            if (x < gap || x > gap + 80)
                stations.push_back(Shape(kStops, kPartPoints, {{x, 1900}}));
        DrawNameAlong(1800, 2200, {}, 5, {}, stations, "i");
        EXPECT_FALSE(InkWithin({gap - 10, 1896, gap + 80, 1904}).empty()) << gap;
    }
}

TEST_F(MapProject, AStreetFullOfSymbolsIsNamedBesideThemThenOverLesserOnes) {
    std::vector<tagGeoPoint> row;
    for (int x = 0; x <= 4000; x += 5)
        row.push_back({x, 1900});
    const std::vector<GeoObject> symbols{Shape(kStops, kPartPoints, row)};
    const GeoObject above = Shape(kAvenues, kPartPolyline, {{1700, 1872}, {2300, 1872}});
    const GeoObject below = Shape(kAvenues, kPartPolyline, {{1700, 1928}, {2300, 1928}});
    const GeoObject across = Shape(kAvenues, kPartPolyline, {{2000, 1700}, {2000, 2100}});
    for (const std::vector<GeoObject>& neighbours : {std::vector<GeoObject>{}, {above, across}, {below, across}}) {
        EXPECT_TRUE(DrawNameAlong(1800, 2200, symbols, 4, {}, neighbours).empty());
        EXPECT_FALSE(InkWithin({1800, 1870, 2200, 1930}).empty());
    }

    // Beside it, the name would seem to be a neighbour's, even if that has none at this scale.
    for (int scale = 2700; scale <= 3000; scale += 50) {
        Show(scale);
        const int half = static_cast<int>(picture->GetDevice().GetTransform()->DeviceLengthToMap(200) / 100) + 1;
        EXPECT_FALSE(DrawNameAlong(2000 - half, 2000 + half, symbols, 4, {}, {above, below}).empty()) << scale;
    }
    for (const auto& [to, symbolRank] : {std::pair(2200, 5), std::pair(2000, 4)}) {
        DrawNameAlong(1800, to, symbols, symbolRank, {}, {above, below}, nullptr);
        EXPECT_TRUE(InkWithin({1800, 1870, 2200, 1930}).empty()) << to;
    }
}

TEST_F(MapProject, NamesDoNotGoFarFromMarkersThatOtherViewsDoNotKnow) {
    EXPECT_FALSE(DrawNameAlong(1850, 2150, {}, 5, {0, 0, PixelOf(1900, 0).x, 600}).empty());
    EXPECT_TRUE(DrawNameAlong(1850, 2150, {}, 5, {0, 0, PixelOf(2050, 0).x, 600}).empty());
}

/// A plug-in's layer, which does anything as it draws, and may have a marker.
class PluginLayer : public JQBaseObjLayerImpl, public IPilingLayer {
public:
    explicit PluginLayer(
        JQMapProjectImpl& project, std::function<void()> act = [] {}, tagGeoPoint marker = {})
        : JQBaseObjLayerImpl(project, project.NewLayerId(), "plugin"), m_act(std::move(act)), m_marker(marker) {}

    void Draw(IJQDevice&, DrawTarget) override {}
    void Draw(MarkerPile& pile, DrawTarget) override {
        std::exchange(m_act, [] {})();
        const auto [x, y] = *pile.GetDevice().GetTransform()->SetSinglePart(&m_marker, 1);
        const RECT place{x - 120, y - 100, x + 120, y + 100};
        if (VisibleRectOf(pile.GetDevice()).ContainsPoint(m_marker))
            pile.AddText(place, [place](IJQDevice&) { return place; });
    }
    void DrawObject(const GeoObject&, IJQDevice&, Highlight) override {}
    bool Identify(IJQDevice&, const tagGeoPoint&, double, IIdentifyCallback&) override { return true; }

private:
    std::function<void()> m_act;
    tagGeoPoint m_marker;
};

TEST_F(MapProject, AMovingMapHasTheNamesOfOneThatRests) {
    const auto drag = [this](JQMapDevice::Ground ground) {
        picture->GetDevice().SetGround(ground);
        std::vector<DWORD> pixels;
        for (int step = 0; step < 24; ++step) {
            Show(3000, {150000 + step * 5000, 220000});
            const auto* const bits = static_cast<const DWORD*>(picture->GetDevice().GetBits());
            std::transform(bits, bits + 900 * 600, std::back_inserter(pixels), [](DWORD pixel) { return pixel << 8; });
            for (int age = 0; age < 2; ++age)
                project.GetDatabase().Trim(0);
            if (step == 5)
                MapPicture(project, {300, 200}).Draw(false);
        }
        return pixels;
    };
    const auto resting = drag(JQMapDevice::Ground::Plain);
    EXPECT_TRUE(drag(JQMapDevice::Ground::Moving) == resting);
    // Its marker takes the room of names as it comes into view.
    project.InsertLayer(std::make_unique<PluginLayer>(
        project, [] {}, tagGeoPoint{250000, 220000}));
    const auto marked = drag(JQMapDevice::Ground::Plain);
    EXPECT_FALSE(marked == resting);
    EXPECT_TRUE(drag(JQMapDevice::Ground::Moving) == marked);
}

TEST_F(MapProject, NoNamesOfAnotherScaleAreTakenOver) {
    const auto zoomWithoutNames = [this](JQMapDevice::Ground ground) {
        picture->GetDevice().SetGround(ground);
        Show(6000);
        project.SetLabelsShown(false);
        for (const int x : {200000, 201000})
            Show(3000, {x, 200000});
        project.SetLabelsShown(true);
        Show(3000, {202000, 200000});
        return InkWithin({1500, 1500, 2500, 2500});
    };
    EXPECT_TRUE(zoomWithoutNames(JQMapDevice::Ground::Moving) == zoomWithoutNames(JQMapDevice::Ground::Plain));
}

TEST_F(MapProject, WhatAPluginDoesAsItDrawsChangesNoNames) {
    const auto ink = InkWithin({1500, 1500, 2500, 2500});
    const auto act = [this] {
        MapPicture other(project, {300, 200});
        other.Show({60000, 60000}, 3000);
        other.Draw(false);
        for (int age = 0; age < 2; ++age)
            project.GetDatabase().Trim(0);
    };
    project.InsertLayer(std::make_unique<PluginLayer>(project, act));
    Show(3000);
    EXPECT_EQ(InkWithin({1500, 1500, 2500, 2500}), ink);
}

TEST_F(MapProject, DamageInTheNamesLeavesAllElse) {
    struct DamagedLayer : RasterLayer {
        using RasterLayer::RasterLayer;
        void CollectLabels(IJQDevice&, LabelLayout&) override { throw std::runtime_error("damaged"); }
    };
    bool isPluginDrawn = false;
    project.InsertLayer(std::make_unique<DamagedLayer>(project));
    project.InsertLayer(std::make_unique<PluginLayer>(project, [&] { isPluginDrawn = true; }));
    EXPECT_THROW(Show(3000), std::runtime_error);
    EXPECT_TRUE(isPluginDrawn);
    picture->GetDevice().EndDraw();
    const auto [x, y] = PixelOf(1950, 2000);
    EXPECT_EQ(GetPixel(picture->GetDC(), x, y), kAvenue);
}

TEST_F(MapProject, ANumberIsHiddenWithItsRoof) {
    project.SetLabelsShown(false);
    const auto house = [](int x, int y, int height) {
        return Shape(kHouses, kPartRing, {{x, y}, {x + 50, y}, {x + 50, y + 25}, {x, y + 25}}, height);
    };
    const GeoObject low = house(2050, 2100, 3), high = house(2050, 2135, 60), far = house(2400, 2400, 10);
    const auto drawNumber = [&](std::vector<const GeoObject*> ofItsLayer) {
        picture->Draw(false);
        LabelLayout labels(project);
        labels.Begin(picture->GetDevice());
        const RaisedBuildings& buildings = labels.AddBuildings({std::move(ofItsLayer), project});
        labels.AddBuildings({{&far}, project});
        labels.Add(low, "77", {.textCode = 1, .rank = -1, .raised = true, .buildings = &buildings});
        labels.SeekPlaces();
        labels.Draw(picture->GetDevice(), labels.LayOut(picture->GetDevice()));
        return InkWithin({2030, 2080, 2120, 2200});
    };
    EXPECT_FALSE(drawNumber({&low}).empty());
    EXPECT_TRUE(drawNumber({&low, &high}).empty());
}

TEST_F(MapProject, ASightHasItsNameUnderItsSign) {
    project.GetRasterIcons().Add("Sight", 0, Square(RGB(0, 200, 0)), nullptr);
    project.SetLabelsShown(false);
    picture->Draw(false);
    LabelLayout labels(project);
    labels.Begin(picture->GetDevice());
    project.GetLayerById(kSights)->CollectLabels(picture->GetDevice(), labels);
    const GeoObject sight = Shape(kMarked, kPartPoints, {{1900, 1900}});
    labels.Add(sight, "Clock", {.textCode = 1, .rank = 2, .pointReach = 7});
    labels.SeekPlaces();
    labels.Draw(picture->GetDevice(), labels.LayOut(picture->GetDevice()));
    EXPECT_FALSE(InkWithin({1850, 1850, 1950, 1950}).empty());
}

TEST_F(MapProject, ASightIsSwitchedOffWithItsMarkers) {
    const auto isThere = [this] {
        Show(3000, {390000, 390000});
        const bool isNamed = !InkWithin({3850, 3850, 3950, 3950}).empty();
        EXPECT_EQ(FoundAt(3900, 3900).size(), isNamed ? 1u : 0u);
        return isNamed;
    };
    EXPECT_TRUE(isThere());
    project.GetLayerById(kSights)->SetVisible(false, true);
    EXPECT_FALSE(isThere());
    project.GetSelectionSet().GetLayerSelection(nullptr)->Add(kMarked, 14);
    EXPECT_TRUE(isThere()) << "a search has found it";
    project.GetSelectionSet().Clear();
    project.GetSelectionSet().SetIdentified(project.GetObject(kMarked, 14));
    EXPECT_TRUE(isThere());
    project.GetSelectionSet().DeleteIdentified();
    EXPECT_FALSE(isThere());

    JQObjectFactory factory;
    auto another = std::make_unique<RasterLayer>(project);
    another->Load(ParseProjectXml(R"(<raster_marker_layer id="20" table="Sight"/>)"), factory);
    project.InsertLayer(std::move(another));
    EXPECT_TRUE(isThere()) << "a marker of another kind shows there";
}

TEST_F(MapProject, ANameStaysUnderItsPointWhenOthersOnlyMightTakeThePlace) {
    project.SetLabelsShown(false);
    const GeoObject point = Shape(kMarked, kPartPoints, {{1900, 1900}});
    const auto draw = [&](int offset) {
        std::vector<GeoObject> others;
        for (int x = 1880; offset != 0 && x <= 1920; x += 10)
            others.push_back(Shape(kMarked, kPartPoints, {{x, 1900 + offset}}));
        picture->Draw(false);
        LabelLayout labels(project);
        labels.Begin(picture->GetDevice());
        labels.Add(point, "Clock tower", {.textCode = 1, .rank = 2, .pointReach = 7});
        for (const GeoObject& other : others)
            labels.Add(other, "i", {.textCode = 1, .rank = 2, .pointReach = 7});
        labels.SeekPlaces();
        labels.Draw(picture->GetDevice(), labels.LayOut(picture->GetDevice()));
        return InkWithin({1850, 1850, 1950, 1950});
    };
    const auto alone = draw(0);
    EXPECT_FALSE(alone.empty());
    for (const int offset : {-22, 22})
        EXPECT_TRUE(std::ranges::includes(draw(offset), alone)) << offset;
}

TEST_F(MapProject, NoSignHidesLetters) {
    EXPECT_FALSE(DrawNameAlong(1870, 1930).empty());
    project.GetRasterIcons().Add("Sight", 0, Square(RGB(0, 200, 0)), nullptr);
    EXPECT_TRUE(DrawNameAlong(1870, 1930).empty()) << "there is no room on the street";
}

TEST_F(MapProject, NamesAndDashesStayInPlaceWhenTheViewMoves) {
    const GeoRect shared(1830, 1760, 2560, 2380);
    Show(5000);
    const auto before = InkWithin(shared);
    EXPECT_GT(before.size(), 500u);
    Show(5000, {239687, 213229});
    EXPECT_TRUE(InkWithin(shared) == before);
}

TEST(MapProjectFile, AClickOnTheWholeMapReadsNoHousesFarFromIt) {
    auto stream = std::make_unique<CountingStream>(MakeMap());
    const CountingStream& file = *stream;
    JQObjectFactory factory;
    JQMapProjectImpl project;
    project.GetDatabase().ReadDirectory(std::move(stream));
    project.Load(factory);
    MapPicture picture(project, {900, 600});
    picture.Show({200000, 200000}, 50000);
    std::vector<FoundObject> found(4);
    IJQMapLayer& houses = *project.GetLayerById(kHouses);
    const auto click = [&](int y) {
        const std::size_t before = file.bytesRead;
        IdentifyAtPointInLayer(houses, picture.GetDevice(), {207000, y * 100}, 200, found, 0);
        return file.bytesRead - before;
    };
    click(4000);
    EXPECT_EQ(click(2300), 0u);
    EXPECT_GT(click(2110), 0u);
}

TEST(MapProjectFile, AFailureIsToldAndLeavesNothingOpen) {
    const auto map = MakeMap();
    std::string bytes(map.begin(), map.end());
    bytes.replace(bytes.find("</project>"), 3, "<<<");
    const Tesvil::file_view::reader_type file(Testing::WriteScratchFile("map", bytes).wstring());
    JQObjectFactory factory;
    JQMapProjectImpl project;
    EXPECT_EQ(project.OpenFromHandle(Tesvil::file_view(file), factory), 1);
    EXPECT_THAT(project.GetOpenError(), testing::StartsWith("Invalid project description"));
    EXPECT_FALSE(project.GetDatabase().IsOpen());
}

TEST(MapProjectFile, EndlessNestingIsRefused) {
    std::string text;
    for (int i = 0; i < 200000; ++i)
        text += "<layer>";
    EXPECT_THROW(ParseProjectXml(text), JqException);
}

struct AddedLayer final : JQBaseObjLayerImpl {
    explicit AddedLayer(JQMapProjectImpl& project) : JQBaseObjLayerImpl(project, project.NewLayerId(), "added") {}

    void Draw(IJQDevice&, DrawTarget) override {}
    void DrawObject(const GeoObject&, IJQDevice&, Highlight) override {}
    bool Identify(IJQDevice&, const tagGeoPoint&, double, IIdentifyCallback&) override { return true; }
};

/// Its area covers the map, as a user's may.
struct AreaLayer final : JQBaseObjLayerImpl {
    explicit AreaLayer(JQMapProjectImpl& project) : JQBaseObjLayerImpl(project, project.NewLayerId(), "area") {}

    void Draw(IJQDevice&, DrawTarget) override {}
    void DrawObject(const GeoObject&, IJQDevice&, Highlight) override {}
    bool Identify(IJQDevice&, const tagGeoPoint&, double, IIdentifyCallback& callback) override {
        callback.OnObject(m_area);
        return false;
    }

private:
    const GeoObject m_area = Shape(GetId(), kPartRing, {{0, 0}, {4000, 0}, {4000, 4000}});
};

TEST_F(MapProject, WhatIsDrawnOnTopIsFoundFirst) {
    project.GetRasterIcons().Add("Sight", 0, Square(RGB(0, 200, 0)), Square(RGB(200, 0, 200)));
    const int area = project.InsertLayer(std::make_unique<AreaLayer>(project)).GetId();
    Show(3000);
    const auto topmostAt = [this](int x, int y) { return FoundAt(x, y).at(0).layerId; };
    EXPECT_EQ(topmostAt(1901, 1901), kSights);
    EXPECT_EQ(topmostAt(2170, 2110), kMarked) << "a marker of another layer stands for it";
    EXPECT_EQ(topmostAt(2070, 2110), area) << "of a stop only the name lies above it";
}

TEST_F(MapProject, TakesAndGivesUpLayersOfTheProgram) {
    const IJQMapLayer& upper = project.InsertLayer(std::make_unique<AddedLayer>(project));
    const IJQMapLayer& lower = project.InsertLayer(std::make_unique<AddedLayer>(project), &upper);
    const int upperId = upper.GetId();
    EXPECT_GT(upperId, kSights);
    EXPECT_EQ(project.GetLayerById(lower.GetId()), &lower);
    EXPECT_EQ(project.GetLayers().back().get(), &upper);

    project.RemoveLayer(upper);
    EXPECT_EQ(project.GetLayers().back().get(), &lower);
    EXPECT_EQ(project.GetLayerById(upperId), nullptr);
    EXPECT_NE(project.NewLayerId(), upperId);

    project.RemoveLayer(*project.GetLayerById(kLanes));
    EXPECT_NE(project.GetLayerById(kLanes), nullptr) << "a nested layer stays";
}

} // namespace
} // namespace jqMap
