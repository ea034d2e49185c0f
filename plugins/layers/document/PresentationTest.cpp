#include "plugins/layers/document/LayerNames.h"
#include "plugins/layers/document/testing/TestBuilding.h"
#include "plugins/layers/document/testing/TestDocument.h"
#include "plugins/layers/kml/TextValues.h"

#include <gmock/gmock.h>

using namespace LumoLayer;
using testing::ElementsAre;

namespace {

struct MarkedBuilding : TUIPoint {
    using TUIPoint::TUIPoint;
    bool IsShown(LONG scale = 1000) const {
        return Ask(FInfoBlock.As<IMapInfoLayerBlockProp>(), &IMapInfoLayerBlockProp::CheckVisible, scale,
                   DeviceTypeWindow);
    }
};

/// One from a file in which its layer has a tag.
struct SavedFolder : TUIFolder {
    using TUIFolder::TUIFolder;
    void Save(LONG number) {
        FSavedLayerTag = LayerTag(number);
        FSavedLayerNumber = number;
        FSavedLayerVisible = false;
        KeepLayerNumber(number);
    }
};

class OnTheMap : public testing::Test {
protected:
    template <class Kind>
    Kind& Shown(TUIFolder& folder, std::vector<TMapPointRec> points) {
        auto& object = folder.Make<Kind>();
        object.FLongitude = points.front().X;
        object.FLatitude = points.front().Y;
        object.FPoints = std::move(points);
        object.UpdatePresentation();
        return object;
    }

    /// What the program would draw there, by the numbers of the shapes.
    static std::vector<LONG> Drawn(const TUIFolder& folder, const TMapRectRec& area, LONG scale = 1000) {
        std::vector<LONG> drawn;
        if (!Ask(folder.Layer().As<ILayer>(), &ILayer::CheckVisible, scale, DeviceTypeWindow))
            return drawn;
        const auto shapes =
            Ask(folder.Layer().As<IPluginShapeLayer>(), &IPluginShapeLayer::QueryShapes, MakeObject<TestRect>(area));
        while (shapes && Ask(shapes, &IPluginShapeCursor::Next, MakeObject<TestFill>()))
            drawn.push_back(dynamic_cast<const TJQPluginShapeCursor&>(*shapes.Get()).Current->OID);
        return drawn;
    }

    static constexpr TMapRectRec kAll{0, 0, 1000, 1000};
    TestCity m_city;
    TUIDocument& m_document = *m_city.document;
    const LONG m_first = m_document.Layer()->Code;
};

TEST_F(OnTheMap, LayersAreNumberedAndKeepTheTagsOfTheirFiles) {
    const auto tag = [&](int after) { return LayerTag(m_first + after); };
    const auto code = [&](int after) { return L"8990LUMOLAYER:" + IntToHex(m_first + after); };
    EXPECT_EQ(m_document.Layer()->Tag, tag(0));
    auto& folder = m_document.Make<TUIFolder>();
    auto& inner = folder.Make<SavedFolder>();
    inner.Save(m_first + 10);
    m_document.UpdateAll();
    EXPECT_EQ(folder.Layer()->Tag, tag(11));
    EXPECT_EQ(folder.Layer()->PlaceCode, code(11) + code(0));
    EXPECT_EQ(inner.Layer()->Tag, tag(10));
    EXPECT_EQ(inner.Layer()->PlaceCode, code(10) + code(11) + code(0));
    EXPECT_FALSE(inner.Layer()->VisibleState);

    auto& later = m_document.Make<SavedFolder>();
    later.Save(m_first);
    later.UpdatePresentation();
    EXPECT_EQ(later.Layer()->Tag, tag(12));
    EXPECT_EQ(m_city.hostMap->layers.size(), 4u);

    m_document.AddChild(folder.RemoveChild(inner));
    EXPECT_EQ(inner.Layer()->PlaceCode, code(10) + code(0));
    EXPECT_EQ(m_city.hostMap->layers.size(), 4u);
    m_document.Clear();
    EXPECT_EQ(m_city.hostMap->layers.size(), 1u);
}

TEST_F(OnTheMap, WhatIsSwitchedOffHidesNoOtherLayer) {
    m_city.hostMap->switchedOff = {LayerTag(m_first + 1), LayerTag(m_first + 2), LayerTag(m_first + 4)};
    auto& folder = m_document.Make<TUIFolder>();
    folder.UpdatePresentation();
    EXPECT_EQ(folder.Layer()->Tag, LayerTag(m_first + 3));
    EXPECT_TRUE(folder.Layer()->VisibleState);
    // Of one that isn't saved, only the program knows it.
    auto& shipped = m_document.Make<TUIFolder>();
    shipped.FReadOnly = true;
    shipped.UpdatePresentation();
    EXPECT_EQ(shipped.Layer()->Tag, LayerTag(m_first + 4));
    EXPECT_FALSE(shipped.Layer()->VisibleState);
}

TEST_F(OnTheMap, AReloadShowsNothingInAGroupThatIsSwitchedOff) {
    auto& group = m_document.Make<TUIGroup>();
    group.UpdatePresentation();
    for (const bool isOn : {true, false}) {
        group.Layer()->VisibleState = isOn;
        auto& loaded = group.Make<TUIFolder>();
        loaded.UpdatePresentation();
        EXPECT_EQ(loaded.Layer()->VisibleState, isOn);
    }
}

TEST_F(OnTheMap, LayersEndAtTheirScale) {
    auto& folder = m_document.Make<TUIFolder>();
    for (const auto& [level, last] : {std::pair(0, 200000), {1, 30000}, {2, 6000}, {3, 1500}}) {
        folder.FScaleLevel = level;
        folder.UpdatePresentation();
        if (folder.ChildCount() == 0)
            Shown<TUIPoint>(folder, {{500, 500}});
        EXPECT_EQ(Drawn(folder, kAll, last).size(), 1u) << level;
        EXPECT_EQ(Drawn(folder, kAll, last + 1).size(), 0u) << level;
    }
    folder.FAllScales = true;
    folder.UpdatePresentation();
    EXPECT_EQ(Drawn(folder, kAll, 1'000'000).size(), 1u);
}

TEST_F(OnTheMap, ObjectsShowWhileTheyAreVisible) {
    auto& line = Shown<TUILine>(m_document, {{100, 100}, {200, 300}});
    auto& point = Shown<TUIPoint>(m_document, {{500, 500}});
    auto& outside = Shown<TUIPoint>(m_document, {{1500, 500}});
    EXPECT_FALSE(outside.GetVisible());
    EXPECT_THAT(Drawn(m_document, kAll), ElementsAre(1, 2));
    point.HideOnMap();
    EXPECT_THAT(Drawn(m_document, kAll), ElementsAre(1));
    point.ShowOnMap();
    static_cast<TTimeSpan&>(line) = {true, 10, 12};
    line.UpdatePresentation();
    m_document.FRangeFilter = true;
    m_document.FBegin = 20;
    m_document.FEnd = 30;
    EXPECT_THAT(Drawn(m_document, kAll), ElementsAre(2));

    auto& folder = m_document.Make<TUIFolder>();
    folder.UpdatePresentation();
    folder.AddChild(m_document.RemoveChild(point));
    EXPECT_THAT(Drawn(m_document, kAll), ElementsAre());
    EXPECT_THAT(Drawn(folder, kAll), ElementsAre(1));
    folder.Clear();
    EXPECT_THAT(Drawn(folder, kAll), ElementsAre());
}

TEST_F(OnTheMap, IconsShowWhereTheyReachIntoTheView) {
    auto& point = m_document.Make<TUIPoint>();
    static_cast<TIconLook&>(point) = {.FIcon = MakePicture("x"), .FIconName = L"x.png", .FHotX = 0.5, .FHotY = 1};
    point.SetPositionFromMap({500, 500});
    point.UpdatePresentation();
    // 64 map units wide and high
    EXPECT_EQ(Drawn(m_document, {531, 0, 1000, 437}).size(), 1u);
    EXPECT_EQ(Drawn(m_document, {533, 0, 1000, 1000}).size(), 0u);
    EXPECT_EQ(Drawn(m_document, {0, 501, 1000, 1000}).size(), 0u);
}

TEST_F(OnTheMap, PointsThatLookAlikeShareTheirMarker) {
    const auto& factory = dynamic_cast<const TestFactory&>(*m_city.map.Factory.Get());
    const TIconLook look{.FIcon = MakePicture("x"), .FIconName = L"x.png"};
    const auto show = [&](TUIPoint& point, double hotX) {
        static_cast<TIconLook&>(point) = look;
        point.FHotX = hotX;
        point.UpdatePresentation();
        return factory.markers;
    };
    auto& folder = m_document.Make<TUIFolder>();
    folder.UpdatePresentation();
    auto& first = folder.Make<TUIPoint>();
    auto& second = folder.Make<TUIPoint>();
    EXPECT_EQ(show(first, 0), 1);
    EXPECT_EQ(show(second, 0), 1);
    EXPECT_EQ(show(second, 0.5), 2);
    EXPECT_EQ(show(first, 0), 2);
}

TEST_F(OnTheMap, PolygonsHaveAnOutlineAnAreaOrBoth) {
    const auto& factory = dynamic_cast<const TestFactory&>(*m_city.map.Factory.Get());
    auto& polygon = Shown<TUIPolygon>(m_document, {{100, 100}, {200, 100}, {200, 300}});
    for (const auto& [mode, line, fill] : {std::tuple(0, SimpleLineStyleSolid, SimpleFillStyleNull),
                                           {1, SimpleLineStyleSolid, SimpleFillStyleSolid},
                                           {2, SimpleLineStyleNull, SimpleFillStyleSolid}}) {
        polygon.FPolyMode = mode;
        polygon.UpdatePresentation();
        EXPECT_EQ(factory.lineStyle, line) << mode;
        EXPECT_EQ(factory.fillStyle, fill) << mode;
    }
}

TEST_F(OnTheMap, TheMapMovesToAnObject) {
    TestMap& map = *m_city.hostMap.Get();
    auto& line = Shown<TUILine>(m_document, {{100, 100}, {200, 300}});
    line.Locate();
    EXPECT_EQ(std::lround(map.visible.MinX), 85);
    EXPECT_EQ(map.scale, 1000);
    map.scale = 300;
    line.Locate();
    EXPECT_EQ(map.scale, 500);
    EXPECT_NEAR(map.centre.X, 150, 5);

    line.SetVisible(false);
    map.scale = 300;
    line.Locate();
    EXPECT_EQ(map.scale, 300);
    Shown<TUIPoint>(m_document, {{700, 800}}).Locate();
    EXPECT_EQ(map.centre, TMapPointRec(700, 800));
}

TEST_F(OnTheMap, AnAddressHasNoShapeOfItsOwn) {
    auto& point = Shown<TUIPoint>(m_document, {{500, 500}});
    point.FByAddress = true;
    point.FBuilding = MakeObject<TestBuilding>();
    point.UpdatePresentation();
    EXPECT_FALSE(point.Shape());
    EXPECT_THAT(Drawn(m_document, kAll), ElementsAre());
    point.FByAddress = false;
    point.UpdatePresentation();
    EXPECT_TRUE(point.Shape());
}

TEST_F(OnTheMap, MarksOfBuildingsEndAtTheScaleOfTheirFolder) {
    auto& folder = m_document.Make<TUIFolder>();
    auto& mark = folder.Make<MarkedBuilding>();
    mark.FBuilding = MakeObject<TestBuilding>();
    mark.FByAddress = true;
    m_document.UpdateAll();
    for (const auto& [level, last] : {std::pair(2, 6000), {3, 1500}}) {
        folder.FScaleLevel = level;
        folder.UpdatePresentation();
        EXPECT_TRUE(mark.IsShown(last)) << level;
        EXPECT_FALSE(mark.IsShown(last + 1)) << level;
    }
}

TEST_F(OnTheMap, MarksOfBuildingsVanishWithExpiredFolders) {
    auto& folder = m_document.Make<TUIFolder>();
    static_cast<TTimeSpan&>(folder) = {true, 10, 12};
    auto& mark = folder.Make<TUIFolder>().Make<MarkedBuilding>();
    mark.FBuilding = MakeObject<TestBuilding>();
    mark.FByAddress = true;
    m_document.UpdateAll();
    m_document.FNow = 11;
    EXPECT_TRUE(mark.IsShown());
    m_document.FNow = 20;
    EXPECT_FALSE(mark.IsShown());
    m_document.FRangeFilter = true;
    EXPECT_TRUE(mark.IsShown());
}

} // namespace
