#include "map/engine/device/JQSimpleDrawDevice.h"
#include "map/engine/device/testing/Canvas.h"

#include <gtest/gtest.h>

namespace jqMap {
namespace {

int DpiFactor(IJQDeviceGraphLibScale& scale) {
    POINT result;
    scale.ScalePointByDpi(result, {1, 1});
    return result.x;
}

TEST(MapDevice, SymbolSizesFollowResolutionAndAntialiasing) {
    Canvas canvas(96, 96);
    EXPECT_EQ(canvas.ScaleLength(100), 37);
    EXPECT_EQ(canvas.ToDevicePixels(100), 38);
    EXPECT_EQ(canvas.ScaleLengthNonZero(-100), -37);
    EXPECT_EQ(canvas.ScaleLengthAtLeastOne(-100), 1);
    EXPECT_EQ(canvas.ScaleEvenWidth(0), 0);
    EXPECT_EQ(canvas.ScaleEvenWidth(1), 2);
    EXPECT_EQ(canvas.ScaleEvenWidth(7), 6);
    EXPECT_EQ(DpiFactor(canvas), 1);

    canvas.SetAntialiasing(true);
    EXPECT_EQ(canvas.ScaleLength(100), 75);
    EXPECT_EQ(canvas.ToDevicePixels(100), 76);
    EXPECT_EQ(canvas.FromDevicePixels(76), 100);
    EXPECT_EQ(DpiFactor(canvas), 2);
    canvas.SetPixelsPerMillimetre(600 / 25.4);
    EXPECT_EQ(DpiFactor(canvas), 12);
}

TEST(MapDevice, SymbolsGrowWithTheMapWithinTheirBounds) {
    Canvas canvas(480, 480);
    canvas.SetMapBounds(canvas.GetRectAroundPoint({}, 5000));
    EXPECT_EQ(canvas.GetSymbolScaleFactor({.reference = 10000}), 2);
    EXPECT_EQ(canvas.GetSymbolScaleFactor({.reference = 10000, .minimum = 8000}), 1.25);
    EXPECT_EQ(canvas.GetSymbolScaleFactor({.reference = 10000, .maximum = 20000, .scale = 90000}), 0.5);
    EXPECT_EQ(canvas.GetSymbolScaleFactor({}), 1);
    EXPECT_EQ(JQSimpleDrawDevice(canvas.GetDC(), {}).GetSymbolScaleFactor({.reference = 10000}), 1);
}

TEST(MapDevice, AnAntialiasedPassIsReducedOnce) {
    Canvas canvas(7, 3, true); // seven columns take both ways of reducing a row
    const void* doubleSize = canvas.GetBits();
    for (const POINT corner : {POINT{2, 0}, POINT{12, 4}}) {
        SetPixel(canvas.GetDC(), corner.x, corner.y, RGB(255, 1, 0));
        SetPixel(canvas.GetDC(), corner.x + 1, corner.y, RGB(255, 2, 0));
        SetPixel(canvas.GetDC(), corner.x, corner.y + 1, RGB(255, 4, 0));
        SetPixel(canvas.GetDC(), corner.x + 1, corner.y + 1, RGB(255, 8, 255));
    }
    canvas.EndDraw();
    canvas.EndDraw();

    EXPECT_NE(canvas.GetBits(), doubleSize);
    EXPECT_EQ(canvas.At(1, 0), RGB(255, 3, 63));
    EXPECT_EQ(canvas.At(6, 2), RGB(255, 3, 63));
    EXPECT_EQ(canvas.Count(kPaper), 7 * 3 - 2);
    EXPECT_EQ(canvas.GetBitmapInfo().bmiHeader.biWidth, 7);
    EXPECT_EQ(canvas.ToDevicePixels(100), 38);
}

TEST(MapDevice, AFinePictureHasMorePixelsForTheSameSize) {
    const Platform::Fineness fineness(1.5);
    Canvas canvas(20, 10);
    for (const bool smooth : {false, true}) {
        canvas.SetOversampling({fineness, smooth});
        canvas.Clear(nullptr, kPaper);
        RECT drawn;
        EXPECT_EQ(canvas.GetPixelRect(drawn), (RECT{0, 0, smooth ? 60 : 30, smooth ? 30 : 15}));
        EXPECT_EQ(canvas.ScaleLength(100), smooth ? 113 : 56);
        canvas.EndDraw();

        EXPECT_EQ(canvas.GetBitmapInfo().bmiHeader.biWidth, 30);
        EXPECT_EQ(Platform::FinenessOf(canvas.GetDC()), fineness);
        EXPECT_EQ(canvas.GetPixelRect(drawn), (RECT{0, 0, 20, 10}));
        SetPixel(canvas.GetDC(), 19, 9, kRed);
        MemoryBitmap copy;
        canvas.CopyTo(copy);
        EXPECT_EQ(copy.GetWidth(), 20);
        EXPECT_EQ(GetPixel(copy.GetDC(), 19, 9), kRed);
    }
}

TEST(MapDevice, HatchesOfAMovingMapGoOnInItsNewParts) {
    Canvas canvas(60, 40);
    GraphLib library;
    AddSampleSymbols(library);
    const GeoRect start = canvas.GetRectAroundPoint({}, canvas.GetTransform()->GetScale());
    const auto draw = [&](int step) {
        canvas.SetMapBounds(
            {PointAdd(start.GetMin(), {300 * step, 200 * step}), PointAdd(start.GetMax(), {300 * step, 200 * step})});
        canvas.SetGround(JQMapDevice::Ground::Moving);
        canvas.Clear(nullptr, kPaper);
        canvas.DrawGround([&] {
            const POINT corners[] = {{-100, -100}, {200, -100}, {200, 200}, {-100, 200}, {-100, -100}};
            const int count = std::size(corners);
            library.DrawPolyPolygon(canvas, corners, &count, 1, kHatchedArea, false, kCasingPass);
            library.ReleaseObjects(canvas);
            return true;
        });
        canvas.EndDraw();
    };
    draw(0);
    draw(0);
    ASSERT_LT(canvas.Count(kPaper), 60 * 40);
    MemoryBitmap first;
    canvas.CopyTo(first);
    for (int step = 1; step < 4; ++step)
        draw(step);
    for (int y = 0; y < 40 - 6; ++y)
        for (int x = 0; x < 60 - 9; ++x)
            ASSERT_EQ(canvas.At(x, y), GetPixel(first.GetDC(), x + 9, y + 6)) << x << ", " << y;
}

TEST(MapDevice, PatternsOfASmoothGroundHaveNoSeamsAndStayOnTheMap) {
    constexpr int kDiagonals = 100, kDiagonalPattern = 20, kWidth = 60, kHeight = 50, kStep = 3;
    GraphLib library;
    AddSampleSymbols(library);
    library.Add(TGraphObject::MakeArea(kDiagonals, "site", EdgedAreaSymbol::Hatched(kDiagonalPattern, kRed, kBlue, 0)));
    Canvas canvas(kWidth, kHeight);
    const auto draw = [&](int symbol, int pixels, JQMapDevice::Ground ground, bool isSmooth = false) {
        const int moved = pixels * Canvas::kUnitsPerPixel;
        canvas.SetMapBounds({0, moved, kWidth * Canvas::kUnitsPerPixel, kHeight * Canvas::kUnitsPerPixel + moved});
        canvas.SetOversampling({Platform::Fineness(2), isSmooth});
        canvas.SetGround(ground);
        canvas.Clear(nullptr, kPaper);
        canvas.DrawGround([&] {
            const POINT corners[] = {{-500, -500}, {900, -500}, {900, 900}, {-500, 900}, {-500, -500}};
            const int count = std::size(corners);
            library.DrawPolyPolygon(canvas, corners, &count, 1, symbol, false, kCasingPass);
            library.ReleaseObjects(canvas);
            return true;
        });
        canvas.EndDraw();
        const auto* bits = static_cast<const std::uint32_t*>(canvas.GetBits());
        return std::vector(bits, bits + 4 * kWidth * kHeight);
    };
    for (const int symbol : {kDiagonals, int{kTiledArea}}) {
        const auto whole = draw(symbol, 0, JQMapDevice::Ground::Smooth);
        EXPECT_TRUE(whole == draw(symbol, 0, JQMapDevice::Ground::Plain, true)) << symbol;
        draw(symbol, 0, JQMapDevice::Ground::Smooth);
        const auto moved = draw(symbol, kStep, JQMapDevice::Ground::Moving);
        EXPECT_FALSE(moved == whole) << symbol;
        EXPECT_TRUE(moved == draw(symbol, kStep, JQMapDevice::Ground::Smooth)) << symbol;
    }
}

TEST(MapDevice, ThePictureGoesToAMemoryBitmapAndBack) {
    Canvas canvas(20, 10);
    SetPixel(canvas.GetDC(), 19, 1, kRed);
    canvas.EndDraw();
    MemoryBitmap copy;
    canvas.CopyTo(copy);
    canvas.SetDeviceRect({0, 0, 30, 10});
    canvas.Clear(nullptr, kBlue);
    canvas.BlitFrom(copy);
    EXPECT_EQ(canvas.At(19, 1), kRed);
    EXPECT_EQ(canvas.Count(kBlue), 100);
}

TEST(MapDevice, ASizeThatCannotBeHadIsAnErrorAndNoSizeIsNone) {
    Canvas canvas(20, 10);
    canvas.SetDeviceRect({0, 0, 100000, 100000});
    try {
        canvas.Clear(nullptr, kBlue);
        FAIL();
    } catch (const std::runtime_error& error) {
        EXPECT_STREQ(error.what(), "Insufficient memory for map bitmap");
    }
    EXPECT_EQ(canvas.GetBits(), nullptr);

    for (const RECT rect : {RECT{}, RECT{0, 0, 5, 5}}) {
        canvas.SetDeviceRect(rect);
        canvas.SetAntialiasing(true);
        canvas.Clear(nullptr, kBlue);
        canvas.EndDraw();
    }
    EXPECT_EQ(canvas.Count(kBlue), 25);
}

} // namespace
} // namespace jqMap
