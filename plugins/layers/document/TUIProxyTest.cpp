#include "plugins/layers/document/testing/TestDocument.h"

#include <gtest/gtest.h>

using namespace LumoLayer;

namespace {

void SetSpan(TUIObject& object, DATE begin, DATE end) {
    static_cast<TTimeSpan&>(object) = {true, begin, end};
}

TEST(TUIProxy, NewObjectsTakeTheirFoldersLookWithAFittingHotSpot) {
    TestCity city;
    auto& folder = city.document->Make<TUIFolder>();
    static_cast<TFolderLook&>(folder) = {{L"Tahoma", 12, 7, 1}, {nullptr, L"own.png", 0.25, 0.75, 90}, {3, 4}, {5, 2}};
    for (const auto& [name, x, y] :
         {std::tuple(L"own.png", 0.25, 0.75), {L"defnote.png", 0.5, 1.0}, {L"my_defpin.png", 0.0, 1.0}}) {
        folder.FIconName = name;
        TUIProxy proxy(TUIKind::Point, folder);
        EXPECT_EQ(proxy.FPoints, std::vector{TMapPointRec(200, 300)}); // the middle of what the map shows
        EXPECT_TRUE(proxy.IsNew());
        EXPECT_EQ(std::pair(proxy.FHotX, proxy.FHotY), std::pair(x, y)) << name;
        EXPECT_EQ(std::tuple(proxy.FLabelColor, proxy.FIconHeading, proxy.FLineColor, proxy.FPolyMode),
                  std::tuple(7, 90, 4, 2));
    }
    EXPECT_EQ(folder.ChildCount(), 0);
    TUIProxy line(TUIKind::Line, folder);
    line.FPoints = {{1, 2}, {3, 4}};
    line.FLongitude = 1;
    line.FLatitude = 2;
    line.FLineWidth = 9;
    line.Commit();
    ASSERT_EQ(folder.ChildCount(), 1);
    EXPECT_EQ(line.FObject, &folder.Child(0));
    const auto& made = dynamic_cast<TUILine&>(folder.Child(0));
    EXPECT_EQ(made.FPoints, line.FPoints);
    EXPECT_EQ(made.FLineWidth, 9);
    EXPECT_EQ(made.FFontName, L"Tahoma");
}

TEST(TUIProxy, OnlyAnotherAddressIsLookedUp) {
    TestCity city;
    auto& point = city.document->Make<TUIPoint>();
    point.FByAddress = true;
    point.FHouse = L"4";
    for (const auto& [town, house, country, isNew] : {std::tuple(L"", L"4", L"Россия", false),
                                                      {L"", L"5", L"Россия", true},
                                                      {L"", L"5", L"Россия", false},
                                                      {L"Одесса", L"5", L"Украина", true}}) {
        point.FNeedsLookup = point.FHadBuilding = true;
        TUIProxy proxy(point);
        EXPECT_FALSE(point.FNeedsLookup);
        proxy.FCity = town;
        proxy.FHouse = house;
        proxy.Commit();
        EXPECT_EQ(point.FNeedsLookup, isNew) << town << house;
        EXPECT_EQ(point.FHadBuilding, !isNew) << town << house;
        EXPECT_EQ(point.FCountry, country);
    }

    point.FByAddress = false; // and it has been elsewhere meanwhile
    TUIProxy proxy(point);
    proxy.FByAddress = true;
    proxy.Commit();
    EXPECT_TRUE(point.FNeedsLookup);
}

TEST(TUIProxy, TheLookGoesDownOnRequestOnly) {
    TestCity city;
    const TPicture oldIcon = MakePicture("old");
    const TPicture newIcon = MakePicture("new");
    auto& folder = city.document->Make<TUIFolder>();
    auto& inner = folder.Make<TUIFolder>();
    auto& point = inner.Make<TUIPoint>();
    auto& polygon = folder.Make<TUIPolygon>();
    folder.FIconName = inner.FIconName = L"old.png";
    folder.FIcon = inner.FIcon = oldIcon;
    point.SetIcon({nullptr, L"old.png"});
    EXPECT_EQ(point.FIcon, oldIcon);
    point.FName = L"Точка";
    SetSpan(point, 1, 2);

    TUIProxy proxy(folder);
    proxy.FIcon = newIcon;
    proxy.FIconName = L"new.png";
    proxy.FFontSize = 20;
    proxy.FFillColor = 77;
    proxy.FOpen = proxy.FHideContents = proxy.FAllScales = true;
    proxy.Commit();
    EXPECT_EQ(folder.FIcon, newIcon);
    EXPECT_EQ(point.FIcon, oldIcon); // as its name says, by which the file refers to it
    EXPECT_EQ(point.FIconName, L"old.png");
    EXPECT_FALSE(polygon.InheritsStyle());

    proxy.SetApplyToChildren();
    proxy.Commit();
    EXPECT_EQ(point.FIcon, newIcon);
    EXPECT_EQ(point.FTreeIconName, L"new.png");
    EXPECT_EQ(point.FFontSize, 20);
    EXPECT_EQ(point.GetDisplayName(), L"Точка [с 31.12.1899 00:00 по 01.01.1900 00:00]");
    EXPECT_EQ(polygon.FFillColor, 77);
    EXPECT_TRUE(inner.FAllScales);
    EXPECT_FALSE(inner.FOpen || inner.FHideContents);
    EXPECT_FALSE(point.InheritsStyle()); // with a picture of its own in the tree
    EXPECT_TRUE(polygon.InheritsStyle());
}

TEST(TUIProxy, KnowsTheLimitsForATimeSpan) {
    TestCity city;
    auto& outer = city.document->Make<TUIFolder>();
    auto& middle = outer.Make<TUIFolder>();
    auto& inner = middle.Make<TUIFolder>();
    const auto limits = [&] {
        const TUIProxy proxy(middle);
        return std::tuple(proxy.FAncestorHasSpan, proxy.FLowerLimit, proxy.FUpperLimit, proxy.FChildHasSpan,
                          proxy.FChildrenBegin, proxy.FChildrenEnd);
    };
    EXPECT_EQ(limits(), std::tuple(false, -1e14, 1e14, false, 1e14, -1e14));
    SetSpan(outer, 10, 50);
    SetSpan(middle, 11, 49);
    SetSpan(inner.Make<TUIPoint>(), 20, 30);
    SetSpan(middle.Make<TUILine>(), 25, 40);
    EXPECT_EQ(limits(), std::tuple(true, 10, 50, true, 20, 40));
    EXPECT_EQ(TUIProxy(TUIKind::Line, middle).FUpperLimit, 49);
}

} // namespace
