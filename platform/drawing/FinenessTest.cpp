#include "platform/drawing/Fineness.h"

#include "platform/drawing/Drawing.h"
#include "platform/drawing/FinePictures.h"
#include "platform/drawing/Internal.h"
#include "platform/drawing/PicturePixels.h"
#include "platform/drawing/raster/Blending.h"
#include "platform/drawing/testing/TestPicture.h"
#include "platform/drawing/vector/CairoTarget.h"
#include "platform/programs/Resources.h"

#include <cairo.h>
#include <gtest/gtest.h>

using namespace Testing;
using Platform::Fineness;

namespace {

struct Drawing {
    const char* name;
    std::function<void(TestPicture&)> draw;
};

void PrintTo(const Drawing& drawing, std::ostream* stream) {
    *stream << drawing.name;
}

const Drawing kDrawings[] = {
    {"Fill",
     [](TestPicture& picture) {
         const RECT rect{1, 2, 7, 5};
         picture.Use(CreateSolidBrush(kRed));
         FillRect(picture, &rect, static_cast<HBRUSH>(GetCurrentObject(picture, OBJ_BRUSH)));
     }},
    {"Lines",
     [](TestPicture& picture) {
         picture.Use(CreatePen(PS_SOLID, 1, kRed));
         const POINT corners[] = {{2, 2}, {9, 2}, {9, 8}, {2, 8}, {2, 3}};
         Polyline(picture, corners, std::size(corners));
     }},
    {"Dots",
     [](TestPicture& picture) {
         picture.Use(CreatePen(PS_DOT, 1, kRed));
         SetBkMode(picture, TRANSPARENT);
         MoveToEx(picture, 11, 4, nullptr);
         LineTo(picture, 0, 4);
     }},
    {"Frames",
     [](TestPicture& picture) {
         const RECT outer{0, 0, 12, 10}, inner{2, 3, 8, 9};
         FrameRect(picture, &outer, static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH)));
         DrawFocusRect(picture, &inner);
     }},
    {"Rectangle",
     [](TestPicture& picture) {
         picture.Use(CreatePen(PS_SOLID, 1, kRed));
         picture.Use(CreateSolidBrush(kBlue));
         Rectangle(picture, 1, 1, 9, 7);
     }},
    {"Hatch",
     [](TestPicture& picture) {
         picture.Use(CreateHatchBrush(HS_CROSS, kRed));
         PatBlt(picture, 0, 0, 12, 10, PATCOPY);
     }},
    {"OriginsAndClipping",
     [](TestPicture& picture) {
         SetViewportOrgEx(picture, 3, 2, nullptr);
         IntersectClipRect(picture, -1, 0, 4, 9);
         ExcludeClipRect(picture, 1, 1, 2, 3);
         PatBlt(picture, -9, -9, 99, 99, BLACKNESS);
     }},
    {"Cairo",
     [](TestPicture& picture) {
         SetViewportOrgEx(picture, 1, 1, nullptr);
         const Platform::CairoContext cairo(picture);
         cairo_set_source_rgb(cairo.Get(), 1, 0, 0);
         cairo_rectangle(cairo.Get(), 2, 1, 5, 4);
         cairo_fill(cairo.Get());
     }},
    {"CompatibleBitmap",
     [](TestPicture& picture) {
         const HDC memory = CreateCompatibleDC(picture);
         const HBITMAP bitmap = CreateCompatibleBitmap(picture, 5, 4);
         SelectObject(memory, bitmap);
         PatBlt(memory, 1, 1, 2, 2, WHITENESS);
         BitBlt(picture, 3, 2, 5, 4, memory, 0, 0, SRCCOPY);
         BitBlt(picture, 4, 3, 5, 4, picture, 3, 2, SRCCOPY);
         DeleteDC(memory);
         DeleteObject(bitmap);
     }},
};

class Fine : public testing::TestWithParam<Drawing> {};

TEST_P(Fine, UnitsAreSquaresOfPixels) {
    constexpr SIZE kSize{12, 10};
    TestPicture plain(kSize.cx, kSize.cy);
    GetParam().draw(plain);
    for (const int scale : {2, 3}) {
        FinePicture fine(kSize, Fineness(scale));
        GetParam().draw(fine);
        for (int y = 0; y < kSize.cy * scale; ++y)
            for (int x = 0; x < kSize.cx * scale; ++x)
                ASSERT_EQ(fine.At(x, y) & 0xFFFFFF, plain.At(x / scale, y / scale) & 0xFFFFFF)
                    << x << ", " << y << " at " << scale;
    }
}

INSTANTIATE_TEST_SUITE_P(Drawings, Fine, testing::ValuesIn(kDrawings),
                         [](const auto& info) { return std::string(info.param.name); });

TEST(Fineness, APictureBroughtOverInPartsFitsTogether) {
    constexpr SIZE kSize{40, 3};
    for (const double scale : {1.25, 1.5, 2.0}) {
        FinePicture buffer(kSize, Fineness(scale));
        for (int x = 0; x < kSize.cx; ++x)
            PatBlt(buffer, x, 0, 1, kSize.cy, x % 2 ? BLACKNESS : WHITENESS);
        for (int left = 0; left < 4; ++left) {
            FinePicture whole({44, 3}, Fineness(scale)), parts({44, 3}, Fineness(scale));
            BitBlt(whole, left, 0, kSize.cx, kSize.cy, buffer, 0, 0, SRCCOPY);
            for (int x = 0; x < kSize.cx; x += 5)
                BitBlt(parts, left + x, 0, 5, kSize.cy, buffer, x, 0, SRCCOPY);
            for (int x = 0; x < 44 * scale; ++x)
                ASSERT_EQ(parts.At(x, 1), whole.At(x, 1)) << x << " from " << left << " at " << scale;
        }
    }
}

TEST(Fineness, PicturesWithTooFewPixelsAreEnlargedSmoothly) {
    TestPicture coarse(2, 1);
    coarse.At(0, 0) = 0xFF000000;
    coarse.At(1, 0) = 0xFFFFFFFF;
    FinePicture fine({2, 1}, Fineness(4));
    AlphaBlend(fine, 0, 0, 2, 1, coarse, 0, 0, 2, 1, {AC_SRC_OVER, 0, 0xFF, AC_SRC_ALPHA});
    EXPECT_EQ(fine.At(0, 0) & 0xFF, 0u);
    EXPECT_EQ(fine.At(7, 3) & 0xFF, 0xFFu);
    EXPECT_LT(fine.At(3, 0) & 0xFF, fine.At(4, 0) & 0xFF);
    EXPECT_LT(fine.At(4, 0) & 0xFF, 0xFFu);
}

TEST(Fineness, NeighboursShareTheirBorderAndUnitsComeBack) {
    for (const double scale : {1.0, 1.25, 1.5, 2.0, 2.5, 3.0, 99.0}) {
        const Fineness fineness(scale);
        for (const int unit : {-40001, -7, -1, 0, 1, 2, 3, 5, 100, 32767}) {
            EXPECT_EQ(fineness.ToUnits(fineness.ToPixels(unit)), unit) << scale;
            EXPECT_GE(fineness.ToPixels(unit + 1), fineness.ToPixels(unit) + fineness.LineWidth(1)) << scale;
        }
    }
}

TEST(Fineness, RoundShapesHaveSmoothEdgesOnlyOnFineScreens) {
    for (const int scale : {1, 2}) {
        FinePicture picture({20, 20}, Fineness(scale));
        picture.Use(CreatePen(PS_SOLID, 1, kRed));
        picture.Use(CreateSolidBrush(kRed));
        Ellipse(picture, 2, 2, 18, 18);
        int edges = 0;
        for (int y = 0; y < 20 * scale; ++y)
            for (int x = 0; x < 20 * scale; ++x)
                edges += (picture.At(x, y) & 0xFFFFFF) != 0xFFFFFF && picture.At(x, y) != picture.At(10, 10);
        EXPECT_EQ(edges > 20, scale > 1) << edges;
        EXPECT_EQ(picture.Ink(), (RECT{2 * scale, 2 * scale, 18 * scale, 18 * scale}));
    }
}

TEST(Fineness, TextIsMeasuredInUnitsAndDrawnInPixels) {
    constexpr std::wstring_view kText = L"Жёлтый";
    TestPicture plain(80, 30);
    FinePicture fine({80, 30}, Fineness(2));
    SIZE sizes[2];
    for (TestPicture* picture : {&plain, static_cast<TestPicture*>(&fine)}) {
        GetTextExtentPoint32W(*picture, kText.data(), kText.size(), &sizes[picture == &fine]);
        TextOutW(*picture, 4, 3, kText.data(), kText.size());
    }
    EXPECT_EQ(sizes[0], sizes[1]);
    const RECT ink = plain.Ink(), fineInk = fine.Ink();
    EXPECT_NEAR(fineInk.left, 2 * ink.left, 2);
    EXPECT_NEAR(fineInk.right, 2 * ink.right, 2);
    EXPECT_NEAR(fineInk.bottom, 2 * ink.bottom, 2);
}

TEST(Fineness, CallersThatCountBytesNoticeNothing) {
    FinePicture fine({3, 2}, Fineness(2));
    const HBITMAP bitmap = CreateCompatibleBitmap(fine, 3, 2);
    BITMAP shape{};
    GetObjectW(bitmap, sizeof shape, &shape);
    EXPECT_EQ(shape.bmWidth, 3);
    EXPECT_EQ(shape.bmHeight, 2);

    const DWORD colours[6] = {kRed, kBlue, kRed, kBlue, kRed, kBlue};
    DWORD read[6]{};
    BITMAPINFO format{{sizeof(BITMAPINFOHEADER), 3, -2, 1, 32, BI_RGB}};
    EXPECT_EQ(SetDIBits(nullptr, bitmap, 0, 2, colours, &format, DIB_RGB_COLORS), 2);
    EXPECT_EQ(GetDIBits(nullptr, bitmap, 0, 2, read, &format, DIB_RGB_COLORS), 2);
    EXPECT_TRUE(std::ranges::equal(colours, read));
    DeleteObject(bitmap);
}

/// The program's picture of a pin, with a mark of the colour in its middle.
HBITMAP MarkedPin(Platform::Pixel mark) {
    const auto file = Platform::ResourceBytes(nullptr, MAKEINTRESOURCEW(820), L"PNG");
    Platform::Surface pin = Platform::ReadPicturePixels(file, {99, 99}).value();
    Platform::ChangePixels(pin, [mark](Platform::Pixel pixel, int x, int y) {
        return mark && x == 9 && y == 9 ? mark : Platform::Premultiplied(pixel);
    });
    return CreateBitmap(pin.Width(), pin.Height(), 1, 32, pin.Memory());
}

TEST(FinePictures, AreFoundAsSoonAsTheyAreMade) {
    constexpr Platform::Pixel kMark = 0xFFFF0000;
    const HBITMAP plain = MarkedPin(0), marked = MarkedPin(kMark), same = MarkedPin(kMark);
    const auto isFine = [](HBITMAP bitmap) {
        return Platform::FindFinePicture(*Platform::FindBitmapSurface(bitmap), true) != nullptr;
    };
    const Platform::Surface& pixels = *Platform::FindBitmapSurface(marked);
    const Platform::CairoSurface picture = Platform::WrapPixels(pixels, pixels.Bounds());
    const Platform::Cairo cairo(cairo_create(picture.get()));
    const auto isPictureFine = [&] { return Platform::FinestPicture(cairo.get(), picture.get()) != picture.get(); };

    Platform::SetScreenFineness(Fineness(2));
    EXPECT_TRUE(isFine(plain));
    EXPECT_FALSE(isFine(marked));
    EXPECT_FALSE(isPictureFine());
    Platform::WriteOnFinePicture(plain, marked,
                                 [&](HDC) { EXPECT_FALSE(isFine(same)) << "as another thread may ask"; });
    EXPECT_TRUE(isFine(marked));
    EXPECT_TRUE(isFine(same));
    EXPECT_TRUE(isPictureFine());
    Platform::SetScreenFineness({});
    for (const HBITMAP bitmap : {plain, marked, same})
        DeleteObject(bitmap);
}

TEST(Fineness, GivesWayWhereASurfaceWouldBeTooLarge) {
    const Platform::Surface surface = Platform::Surface::OfUnits({40000, 2}, Fineness(2));
    EXPECT_EQ(surface.Width(), 40000);
    EXPECT_EQ(surface.SizeInUnits(), (SIZE{40000, 2}));
}

} // namespace
