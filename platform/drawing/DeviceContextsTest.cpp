#include "platform/drawing/Internal.h"
#include "platform/drawing/testing/TestPicture.h"
#include "platform/system/Errors.h"

#include <cairo.h>
#include <gtest/gtest.h>

#include <array>
#include <random>
#include <thread>

using namespace Testing;

namespace {

TEST(DeviceContexts, RestoreBringsBackObjectsOriginAndClipping) {
    TestPicture picture(4, 2);
    const int level = SaveDC(picture);
    picture.Use(CreateSolidBrush(kRed));
    SetViewportOrgEx(picture, 1, 0, nullptr);
    EXPECT_EQ(IntersectClipRect(picture, 0, 0, 2, 1), SIMPLEREGION);
    SaveDC(picture);
    PatBlt(picture, -9, -9, 99, 99, PATCOPY);
    EXPECT_EQ(picture.Rows(), (PictureRows{".rr.", "...."}));

    EXPECT_TRUE(RestoreDC(picture, level));
    EXPECT_FALSE(RestoreDC(picture, -1));
    EXPECT_EQ(GetCurrentObject(picture, OBJ_BRUSH), GetStockObject(WHITE_BRUSH));
    RECT box;
    GetClipBox(picture, &box);
    EXPECT_EQ(box, (RECT{0, 0, 4, 2}));
}

TEST(DeviceContexts, DeletedHandlesAreRefusedAndStockObjectsStay) {
    TestPicture picture(2, 1);
    const HPEN pen = CreatePen(PS_SOLID, 1, kRed);
    EXPECT_TRUE(DeleteObject(SelectObject(picture, pen)));
    EXPECT_TRUE(DeleteObject(pen));
    LineTo(picture, 1, 0);
    EXPECT_EQ(picture.Rows()[0], "r.");

    picture.Use(CreatePen(PS_SOLID, 1, kBlue));
    EXPECT_EQ(SelectObject(picture, pen), nullptr);
    EXPECT_EQ(GetLastError(), ERROR_INVALID_HANDLE);
    EXPECT_FALSE(DeleteObject(pen));
    EXPECT_FALSE(DeleteDC(static_cast<HDC>(GetStockObject(BLACK_PEN))));
    EXPECT_NE(SelectObject(picture, GetStockObject(BLACK_PEN)), nullptr);
}

TEST(DeviceContexts, MemoryHas96DotsPerInch) {
    const TestPicture picture(1, 1);
    EXPECT_EQ(GetDeviceCaps(picture, LOGPIXELSX), 96);
    EXPECT_NEAR(25.4 * GetDeviceCaps(picture, HORZRES) / GetDeviceCaps(picture, HORZSIZE), 96, 0.3);
}

TEST(DeviceContexts, WindowContextAndCairoKeepToOriginAndVisibleRegion) {
    const TestPicture screen(6, 3);
    Platform::Region visible = RECT{1, 1, 9, 9};
    visible.Subtract(RECT{3, 0, 4, 2});
    const HDC window = Platform::CreateSurfaceDC(Platform::FindBitmapSurface(screen.Handle()), {1, 1}, visible);
    EXPECT_EQ(SelectObject(window, screen.Handle()), nullptr);
    ExtSelectClipRgn(window, nullptr, RGN_COPY);
    PatBlt(window, -9, -9, 99, 99, BLACKNESS);
    EXPECT_EQ(screen.Rows(), (PictureRows{"......", ".##.##", ".#####"}));

    SetViewportOrgEx(window, 1, 0, nullptr);
    {
        const Platform::CairoContext cairo(window);
        cairo_set_source_rgb(cairo.Get(), 1, 0, 0);
        cairo_rectangle(cairo.Get(), 0, -1, 3, 2);
        cairo_fill(cairo.Get());
    }
    EXPECT_EQ(screen.Rows(), (PictureRows{"......", ".#r.r#", ".#####"}));
    DeleteDC(window);
}

TEST(DeviceContexts, ThreadsDrawSideBySide) {
    const auto draw = [] {
        TestPicture picture(60, 40);
        for (int i = 0; i < 200; ++i) {
            const LOGFONTW font{.lfHeight = -10 - i % 3, .lfEscapement = i};
            picture.Use(CreateFontIndirectW(&font));
            DeleteObject(SelectObject(picture, CreatePen(PS_SOLID, i % 4, i)));
            TextOutW(picture, 5, 20, L"Улица", 5);
            LineTo(picture, i % 60, i % 17);
        }
        return picture.Rows();
    };
    std::vector<PictureRows> results(4);
    {
        std::vector<std::jthread> threads;
        for (PictureRows& result : results)
            threads.emplace_back([&] { result = draw(); });
    }
    EXPECT_EQ(results, std::vector(4, draw()));
}

TEST(Regions, CombineLikeSetsOfPixels) {
    constexpr int kSide = 12;
    const std::pair<void (Platform::Region::*)(const Platform::Region&), bool (*)(bool, bool)> operations[] = {
        {&Platform::Region::Intersect, [](bool mine, bool theirs) { return mine && theirs; }},
        {&Platform::Region::Unite, [](bool mine, bool theirs) { return mine || theirs; }},
        {&Platform::Region::Subtract, [](bool mine, bool theirs) { return mine && !theirs; }}};
    std::mt19937 random(5);
    const auto any = [&] { return static_cast<int>(random() % kSide); };
    Platform::Region region;
    bool inside[kSide][kSide]{};
    for (int round = 0; round < 300; ++round) {
        const Platform::Region other = RECT{any() / 2, any() / 2, (any() + kSide) / 2, (any() + kSide) / 2};
        const auto& [combine, keeps] = operations[any() % 3];
        (region.*combine)(other);
        int count = 0;
        for (int i = 0; i < kSide * kSide; ++i) {
            const POINT point{i % kSide, i / kSide};
            bool& mine = inside[point.y][point.x];
            mine = keeps(mine, other.Contains(point));
            count += mine;
            ASSERT_EQ(region.Contains(point), mine) << round;
        }
        ASSERT_EQ(region.IsEmpty(), count == 0);
        ASSERT_EQ(region.IsComplex(), count != Width(region.Bounds()) * Height(region.Bounds()));
    }
}

TEST(Regions, APolygonClipsToWhatItWouldFill) {
    const POINT star[] = {{10, -3}, {17, 19}, {0, 6}, {22, 6}, {3, 19}};
    TestPicture filled(20, 20);
    filled.Use(GetStockObject(NULL_PEN));
    filled.Use(GetStockObject(BLACK_BRUSH));
    Polygon(filled, star, 5);

    const TestPicture clipped(20, 20);
    const HRGN region = CreatePolyPolygonRgn(star, std::array{5}.data(), 1, ALTERNATE);
    EXPECT_EQ(ExtSelectClipRgn(clipped, region, RGN_COPY), COMPLEXREGION);
    DeleteObject(region);
    PatBlt(clipped, 0, 0, 20, 20, BLACKNESS);
    EXPECT_EQ(clipped.Rows(), filled.Rows());
}

} // namespace
