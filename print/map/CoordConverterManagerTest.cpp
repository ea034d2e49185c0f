#include "print/map/CoordConverterManager.h"

#include <gtest/gtest.h>

using jqMap::tagGeoPoint;

namespace {

constexpr int kUp = 1, kRight = 2, kDown = 4, kLeft = 8;

TEST(CoordConverterManager, FollowsTheProjectsAxes) {
    const struct {
        int xAxis, yAxis;
        POINT page;
        POINT window;
    } cases[] = {{kRight, kDown, {150, 230}, {5, 8}},
                 {kRight, kUp, {150, 260}, {5, 11}},
                 {kLeft, kDown, {450, 230}, {35, 8}},
                 {kLeft, kUp, {450, 260}, {35, 11}}};
    const tagGeoPoint place{1000, -700};
    for (const auto& [xAxis, yAxis, page, window] : cases) {
        MapPrintElement::CoordConverterManager converter(xAxis, yAxis);
        EXPECT_EQ(converter.GeoToPage(place), (POINT{-1, -1}));
        converter.SetPageRect({100, 200, 500, 290});
        converter.SetWindowRect({0, 5, 40, 14});
        converter.SetGeoRect({0, -1000, 8000, -100});
        EXPECT_EQ(converter.GeoToPage(place), page);
        EXPECT_EQ(converter.PageToGeo(page), place);
        EXPECT_EQ(converter.GeoToWindow(place), window);
        EXPECT_EQ(converter.PagePointToWindow(page), window);
        EXPECT_EQ(converter.WindowPointToPage(window), page);
        EXPECT_EQ(converter.GeoToPage({8001, -700}), (POINT{-1, -1}));
        EXPECT_EQ(converter.WindowToGeo({40, 9}), (tagGeoPoint{-1, -1}));
    }
}

} // namespace
