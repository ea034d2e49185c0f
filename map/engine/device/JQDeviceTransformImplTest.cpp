#include "map/engine/device/testing/Canvas.h"
#include "map/engine/geometry/Chains.h"

#include <gtest/gtest.h>

#include <random>

namespace jqMap {
namespace {

using Points = std::vector<POINT>;
using Chain = std::vector<tagGeoPoint>;

POINT ToDevice(IJQDevice& device, tagGeoPoint point) {
    return *device.GetTransform()->SetSinglePart(&point, 1);
}

GeoRect VisibleRect(IJQDevice& device) {
    GeoRect visible;
    device.GetTransform()->GetVisibleRect(visible);
    return visible;
}

std::array<int, 4> Sides(const GeoRect& rect) {
    return {rect.x1, rect.y1, rect.x2, rect.y2};
}

/// Takes pixels of a Canvas.
Points Clipped(Canvas& canvas, Chain chain, bool closed) {
    for (tagGeoPoint& point : chain)
        point = PointScale(point, Canvas::kUnitsPerPixel);
    IJQDeviceBufferedTransformation& transform = *canvas.GetTransform();
    transform.ResetParts();
    const int count = closed ? transform.AppendClippedPolygon(chain.data(), chain.size())
                             : transform.AppendClippedPolyline(chain.data(), chain.size());
    EXPECT_EQ(transform.GetPartCount(), count > 0 ? 1u : 0u);
    return {transform.GetDevicePoints(), transform.GetDevicePoints() + count};
}

TEST(DeviceTransform, AxesDecideWhereAPointLands) {
    const struct {
        int xAxis, yAxis;
        POINT expected;
    } cases[] = {{2, 4, {10, 20}}, {2, 1, {10, 80}}, {8, 4, {90, 20}}, {8, 1, {90, 80}}, {1, 2, {20, 90}},
                 {1, 8, {80, 90}}, {4, 2, {20, 10}}, {4, 8, {80, 10}}, {3, 4, {10, 80}}};
    for (const auto& each : cases) {
        JQTransformationDevice device(MapSpace{{0, 0, 100000, 100000}, each.xAxis, each.yAxis}, {0, 0, 100, 100});
        EXPECT_EQ(ToDevice(device, {10000, 20000}), each.expected) << each.xAxis << " " << each.yAxis;
        EXPECT_EQ(*device.GetTransform()->DeviceToMapBuffered(&each.expected, 1), (tagGeoPoint{10000, 20000}));
    }
}

TEST(DeviceTransform, FitWidensAboutTheCentreAndStopsAtTheNearestScale) {
    Canvas canvas(480, 240);
    canvas.SetMapBounds({0, 0, 48000, 48000});
    EXPECT_EQ(Sides(VisibleRect(canvas)), (std::array{-24000, 0, 72000, 48000}));
    EXPECT_EQ(canvas.GetTransform()->GetScale(), 7559);

    canvas.SetMapBounds({990, 1990, 1010, 2010});
    EXPECT_EQ(canvas.GetTransform()->GetScale(), 1400);
    EXPECT_EQ(ToDevice(canvas, {1000, 2000}), (POINT{240, 120}));

    canvas.SetMapBounds({5, 0, 5, 900000});
    EXPECT_EQ(canvas.GetTransform()->GetScale(), 1400);
}

TEST(DeviceTransform, ShowsTheScaleAskedForAndKeepsItWhenResized) {
    Canvas canvas(1001, 333);
    for (const int scale : {1400, 2000, 10000, 10000, 49999}) {
        canvas.SetMapBounds(canvas.GetRectAroundPoint({123456, -654321}, scale));
        EXPECT_EQ(canvas.GetTransform()->GetScale(), scale);
        EXPECT_NEAR(ToDevice(canvas, {123456, -654321}).x, 500.5, 1);
    }
    const POINT before = ToDevice(canvas, {0, 0});
    canvas.SetDeviceRect({0, 0, 640, 777});
    EXPECT_EQ(ToDevice(canvas, {0, 0}), before);
}

TEST(DeviceTransform, AMovedViewShiftsAllPointsAlike) {
    Canvas canvas(1920, 1080);
    std::mt19937 random(5);
    Chain points(2000);
    for (tagGeoPoint& point : points)
        point = {int(random() % 1000000) - 500000, int(random() % 1000000) - 500000};
    const auto convert = [&] {
        const POINT* first = canvas.GetTransform()->SetSinglePart(points.data(), points.size());
        return Points(first, first + points.size());
    };
    canvas.SetMapBounds(canvas.GetRectAroundPoint({77, -31}, 10000));
    const Points before = convert();

    for (int step = 1; step <= 20; ++step) {
        GeoRect moved;
        canvas.GetTransform()->DeviceRectToMap({37, -11, 1920 + 37, 1080 - 11}, moved);
        canvas.SetMapBounds(moved);
        Points after = convert();
        for (POINT& point : after)
            point = {point.x + 37 * step, point.y - 11 * step};
        ASSERT_TRUE(after == before) << step;
    }
}

TEST(DeviceTransform, AntialiasingDoublesPixelsButNotLimitsScaleOrClipArea) {
    Canvas plain(1000, 100), doubled(1000, 100, true);
    EXPECT_EQ(ToDevice(doubled, {1030, -1030}), (POINT{21, -21}));
    EXPECT_EQ(ToDevice(doubled, {INT32_MAX, INT32_MIN}), (POINT{500000, -500000}));
    EXPECT_EQ(doubled.GetTransform()->GetScale(), plain.GetTransform()->GetScale());
    EXPECT_EQ(doubled.GetTransform()->MapLengthToDevice(500), 10);
    GeoRect area;
    EXPECT_EQ(Sides(doubled.GetTransform()->PrepareClip(area)), (std::array{-7600, -7600, 107600, 17600}));
}

TEST(DeviceTransform, ConstrainToExtentShiftsOrCuts) {
    const JQTransformationDevice device(MapSpace{{0, 0, 100, 100}}, {0, 0, 10, 10});
    EXPECT_EQ(Sides(device.ConstrainToExtent({10, 10, 20, 20})), (std::array{10, 10, 20, 20}));
    EXPECT_EQ(Sides(device.ConstrainToExtent({-5, 90, 25, 120})), (std::array{0, 70, 30, 100}));
    EXPECT_EQ(Sides(device.ConstrainToExtent({INT32_MIN, 50, INT32_MAX, 150})), (std::array{0, 0, 100, 100}));
}

TEST(DeviceTransform, ClippedShapesStayInOnePiece) {
    Canvas canvas(100, 100); // clips at -76 and 176
    EXPECT_EQ(Clipped(canvas, {{0, 0}, {9, 0}, {9, 0}, {9, 9}}, true), (Points{{0, 0}, {9, 0}, {9, 9}, {0, 0}}));
    EXPECT_EQ(Clipped(canvas, {{-900, -900}, {900, -900}, {900, 900}, {-900, 900}}, true),
              (Points{{-76, -76}, {176, -76}, {176, 176}, {-76, 176}, {-76, -76}}));
    EXPECT_EQ(Clipped(canvas, {{50, 10}, {900, 10}, {950, 50}, {900, 90}, {50, 90}}, false),
              (Points{{50, 10}, {176, 10}, {176, 90}, {50, 90}}));
    EXPECT_EQ(Clipped(canvas, {{500, 0}, {600, 50}}, false), Points{});
    EXPECT_EQ(Clipped(canvas, {{5, 5}, {5, 5}}, false), Points{});
    EXPECT_EQ(Clipped(canvas, {{INT32_MIN, INT32_MIN}, {INT32_MAX, INT32_MAX}}, false),
              (Points{{-76, -76}, {176, 176}}));
}

TEST(DeviceTransform, ClippingKeepsWhatARingCoversOfTheDevice) {
    Canvas canvas(100, 100);
    std::mt19937 random(7);
    const auto coordinate = [&] { return int(random() % 1100) - 500; };
    for (int round = 0; round < 3000; ++round) {
        Chain ring(3 + random() % 5);
        for (tagGeoPoint& point : ring)
            point = {coordinate(), coordinate()};
        ring.push_back(ring.front());
        Chain clipped;
        for (const POINT point : Clipped(canvas, ring, true))
            clipped.push_back({point.x, point.y});
        const tagGeoPoint probe{int(random() % 100), int(random() % 100)};
        if (DistanceToPolyline(ring, probe) < 2)
            continue;
        ASSERT_EQ(!clipped.empty() && PointInPolygon(probe, clipped), PointInPolygon(probe, ring)) << round;
    }
}

} // namespace
} // namespace jqMap
