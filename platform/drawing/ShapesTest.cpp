#include "platform/drawing/BatchShapes.h"
#include "platform/drawing/testing/TestPicture.h"
#include "testing/Damage.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <random>

using namespace Testing;

namespace {

constexpr int kSide = 24;

std::vector<POINT> RandomPoints(std::mt19937& random, int count, int reach) {
    std::uniform_int_distribution<int> coordinate(-reach, kSide + reach);
    std::vector<POINT> points(count);
    for (POINT& point : points)
        point = {coordinate(random), coordinate(random)};
    return points;
}

/// Counts the edges on or left of the pixel's centre.
int WindingNumber(const std::vector<POINT>& ring, int x, int y) {
    int turns = 0;
    for (std::size_t i = 0; i < ring.size(); ++i) {
        POINT upper = ring[i];
        POINT lower = ring[(i + 1) % ring.size()];
        const int direction = upper.y < lower.y ? 1 : -1;
        if (direction < 0)
            std::swap(upper, lower);
        const auto wide = [](LONG value) { return static_cast<__int128>(value); };
        if (upper.y <= y && y < lower.y &&
            (y - wide(upper.y)) * (lower.x - wide(upper.x)) <= (x - wide(upper.x)) * (lower.y - wide(upper.y)))
            turns += direction;
    }
    return turns;
}

double DistanceToLine(const std::vector<POINT>& line, double x, double y) {
    double nearest = HUGE_VAL;
    for (std::size_t i = 1; i < line.size(); ++i) {
        const POINT from = line[i - 1];
        const double dx = line[i].x - from.x;
        const double dy = line[i].y - from.y;
        const double share =
            std::clamp(((x - from.x) * dx + (y - from.y) * dy) / std::max(dx * dx + dy * dy, 1.0), 0.0, 1.0);
        nearest = std::min(nearest, std::hypot(from.x + share * dx - x, from.y + share * dy - y));
    }
    return nearest;
}

TEST(Shapes, SetExactlyTheirPixels) {
    struct Case {
        const char* name;
        std::function<void(TestPicture&)> draw;
        PictureRows expected;
    };
    const Case cases[] = {
        {"line without its last pixel",
         [](TestPicture& dc) { LineTo(dc, 4, 2), LineTo(dc, 4, 0); },
         {"##....", "..###.", "....#."}},
        {"rectangle", [](TestPicture& dc) { Rectangle(dc, 5, 3, 1, 0); }, {".####.", ".#rr#.", ".####.", "......"}},
        {"rectangle without pen",
         [](TestPicture& dc) { dc.Use(GetStockObject(NULL_PEN)), Rectangle(dc, 1, 0, 5, 3); },
         {".rrr..", ".rrr..", "......"}},
        {"ellipse",
         [](TestPicture& dc) { Ellipse(dc, 0, 0, 5, 5); },
         {".###..", "#rrr#.", "#rrr#.", "#rrr#.", ".###..", "......"}},
        {"pie",
         [](TestPicture& dc) { Pie(dc, 0, 0, 7, 7, 9, 3, 3, -9); },
         {"...##..", "...#r#.", "...#rr#", "...####", "......."}},
        {"arc",
         [](TestPicture& dc) { Arc(dc, 0, 0, 7, 7, 3, -9, -9, 3); },
         {"..##...", ".#.....", "#......", ".......", "......."}},
        {"dots on opaque ground",
         [](TestPicture& dc) { dc.Use(CreatePen(PS_DOT, 0, kBlack)), SetBkColor(dc, kBlue), LineTo(dc, 8, 0); },
         {"###bbb##."}},
        {"wide dots",
         [](TestPicture& dc) { dc.Use(CreatePen(PS_DOT, 3, kBlack)), LineTo(dc, 99, 0); },
         {"######......#######.", "######......#######.", "...................."}},
        {"frame",
         [](TestPicture& dc) {
             const RECT rect{0, 0, 4, 3};
             FrameRect(dc, &rect, static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH)));
         },
         {"####.", "#..#.", "####."}},
    };
    for (const Case& test : cases) {
        TestPicture picture(static_cast<int>(test.expected[0].size()), static_cast<int>(test.expected.size()));
        picture.Use(CreateSolidBrush(kRed));
        test.draw(picture);
        EXPECT_EQ(picture.Rows(), test.expected) << test.name;
    }
}

TEST(Shapes, PolygonsFillThePixelCentresInsideThem) {
    std::mt19937 random(1);
    for (int round = 0; round < 200; ++round) {
        const auto ring = RandomPoints(random, 3 + round % 7, round % 3 == 0 ? INT32_MAX - kSide : 8);
        const bool winding = round % 2 == 0;
        TestPicture picture(kSide, kSide);
        picture.Use(GetStockObject(NULL_PEN));
        picture.Use(GetStockObject(BLACK_BRUSH));
        SetPolyFillMode(picture, winding ? WINDING : ALTERNATE);
        Polygon(picture, ring.data(), static_cast<int>(ring.size()));
        for (int i = 0; i < kSide * kSide; ++i) {
            const int turns = WindingNumber(ring, i % kSide, i / kSide);
            ASSERT_EQ(picture.At(i % kSide, i / kSide) == 0, winding ? turns != 0 : turns % 2 != 0) << round;
        }
    }
}

TEST(Shapes, OppositeRingIsAHoleAndEachRingIsOutlined) {
    TestPicture picture(8, 7);
    picture.Use(CreateSolidBrush(kRed));
    SetPolyFillMode(picture, WINDING);
    const POINT points[] = {{0, 0}, {7, 0}, {7, 6}, {0, 6}, {2, 2}, {2, 4}, {5, 4}, {5, 2}};
    const int counts[] = {4, 4};
    PolyPolygon(picture, points, counts, 2);
    EXPECT_EQ(picture.Rows(),
              (PictureRows{"########", "#rrrrrr#", "#r####r#", "#r#..#r#", "#r####r#", "#rrrrrr#", "########"}));
}

TEST(Shapes, WideLinesCoverWhatIsWithinHalfTheirWidthOnce) {
    std::mt19937 random(2);
    for (int round = 0; round < 120; ++round) {
        const auto line = RandomPoints(random, 2 + round % 4, 10);
        const int width = 2 + round % 11;
        const double shift = width % 2 == 0 ? 0.5 : 0;
        TestPicture picture(kSide, kSide);
        picture.Use(CreatePen(PS_SOLID, width, round % 3 ? kBlack : kWhite));
        SetROP2(picture, round % 3 ? R2_COPYPEN : R2_XORPEN);
        Polyline(picture, line.data(), static_cast<int>(line.size()));
        for (int i = 0; i < kSide * kSide; ++i) {
            const double outside = DistanceToLine(line, i % kSide + shift, i / kSide + shift) - width / 2.0;
            ASSERT_TRUE(std::abs(outside) < 1e-6 || (picture.At(i % kSide, i / kSide) == 0) == (outside < 0)) << round;
        }
    }
}

TEST(Shapes, ClippingMovesNoPixel) {
    constexpr int kMargin = 40;
    std::mt19937 random(3);
    for (int round = 0; round < 120; ++round) {
        const auto line = RandomPoints(random, 4, kMargin - 1);
        TestPicture whole(kSide + 2 * kMargin, kSide + 2 * kMargin);
        TestPicture part(kSide, kSide);
        SetViewportOrgEx(whole, kMargin, kMargin, nullptr);
        for (TestPicture* picture : {&whole, &part}) {
            picture->Use(CreatePen(round % 3, round % 2 ? 1 : 3, kBlack));
            Polyline(*picture, line.data(), 4);
        }
        TestPicture cut(kSide, kSide);
        BitBlt(cut, 0, 0, kSide, kSide, whole, 0, 0, SRCCOPY);
        ASSERT_EQ(part.Rows(), cut.Rows()) << round;
    }
}

TEST(Shapes, HatchesAndPatternsTakeTheContextsColours) {
    const RECT all{0, 0, 10, 1};
    TestPicture picture(10, 1);
    SetBkColor(picture, kBlue);
    SetTextColor(picture, kRed);
    const auto filled = [&](HBRUSH brush, int mode) {
        PatBlt(picture, 0, 0, 10, 1, WHITENESS);
        SetBkMode(picture, mode);
        FillRect(picture, &all, brush);
        DeleteObject(brush);
        return picture.Rows()[0];
    };
    EXPECT_EQ(filled(CreateHatchBrush(HS_FDIAGONAL, kBlack), TRANSPARENT), "#.......#.");
    EXPECT_EQ(filled(CreateHatchBrush(HS_FDIAGONAL, kBlack), OPAQUE), "#bbbbbbb#b");
    const BYTE bits[] = {0xC1, 0};
    const HBITMAP pattern = CreateBitmap(8, 1, 1, 1, bits);
    const HBRUSH brush = CreatePatternBrush(pattern);
    DeleteObject(pattern);
    SetBrushOrgEx(picture, 1, 0, nullptr);
    EXPECT_EQ(filled(brush, TRANSPARENT), "bbbrrrrrbb");
}

TEST(Shapes, AnyCoordinatesStayInsideTheClipAndXorUndoesItself) {
    std::mt19937 random(4);
    const auto any = [&]() -> int {
        const int values[] = {INT32_MIN, INT32_MAX, static_cast<int>(random()), static_cast<short>(random()),
                              static_cast<int>(random() % 40) - 8};
        return values[std::min<std::size_t>(random() % 9, 4)];
    };
    for (int round = 0, rounds = DamageRounds(60); round < rounds; ++round) {
        TestPicture picture(kSide, kSide);
        const PictureRows before = picture.Rows();
        ExcludeClipRect(picture, 5, 5, 9, 9);
        SetViewportOrgEx(picture, round % 4 ? 0 : any(), round % 4 ? 0 : any(), nullptr);
        SetROP2(picture, R2_XORPEN);
        picture.Use(CreatePen(round % 7, round % 2 ? any() : 1, kRed));
        picture.Use(round % 3 ? CreateSolidBrush(kBlue) : CreateHatchBrush(HS_CROSS, kBlue));
        const POINT p[] = {{any(), any()}, {any(), any()}, {any(), any()}, {any(), any()}};
        for (int pass = 0; pass < 2; ++pass) {
            Polygon(picture, p, 4);
            RoundRect(picture, p[0].x, p[0].y, p[1].x, p[1].y, p[2].x, p[2].y);
            Pie(picture, p[0].x, p[0].y, p[1].x, p[1].y, p[2].x, p[2].y, p[3].x, p[3].y);
            PatBlt(picture, p[0].x, p[0].y, p[1].x, p[1].y, PATINVERT);
            ASSERT_EQ(picture.Rows()[6].substr(5, 4), "....") << round;
        }
        ASSERT_EQ(picture.Rows(), before) << round;
        SetStretchBltMode(picture, round % 2 ? HALFTONE : COLORONCOLOR);
        StretchBlt(picture, any(), any(), any(), any(), picture, any(), any(), any(), any(), SRCCOPY);
        TextOutW(picture, any(), any(), L"Ж", 1);
    }
}

TEST(Shapes, ThoseThatWaitGiveTheSamePixelsAsThoseDrawnAtOnce) {
    constexpr int kHeight = 200; // more than the rows that one core takes
    const auto draw = [](TestPicture& picture, bool waiting) {
        std::mt19937 random(5);
        BatchShapes(picture, waiting);
        for (int shape = 0; shape < 400; ++shape) {
            std::vector<POINT> points = RandomPoints(random, 5, kSide);
            for (POINT& point : points)
                point.y *= kHeight / kSide;
            const COLORREF colour = random() & 0xFFFFFF;
            const bool isHatched = shape % 3 == 1;
            const bool isDashed = shape % 7 == 0 || shape >= 390; // the last ones stay in sight
            const int style = isHatched ? PS_NULL : isDashed ? PS_DASH : PS_SOLID;
            picture.Use(CreatePen(style, (shape + 2) % 4, colour));
            picture.Use(isHatched ? CreateHatchBrush(shape % 6, colour) : CreateSolidBrush(~colour & 0xFFFFFF));
            // The context makes each finer hatch itself, and forgets it with the next brush.
            Platform::SetFinenessOfStrokes(picture, Platform::Fineness(isHatched ? 2 : 1));
            SetBrushOrgEx(picture, shape % 3, shape % 8, nullptr);
            SetBkMode(picture, shape % 2 ? TRANSPARENT : OPAQUE);
            SetPolyFillMode(picture, shape % 2 ? WINDING : ALTERNATE);
            shape % 3 ? Polygon(picture, points.data(), 5) : Polyline(picture, points.data(), 5);
            SetTextColor(picture, colour);
            if (shape % 11 == 0)
                BeginPath(picture);
            TextOutW(picture, points[0].x, points[0].y, L"Жук", 3);
            if (shape % 11 == 0) {
                EndPath(picture);
                StrokePath(picture);
            }
            if (shape % 100 == 0)
                SetPixel(picture, 5, 7, colour);
            if (shape == 200)
                ExcludeClipRect(picture, 2, 10, 9, 90);
            if (shape == 300)
                ExtSelectClipRgn(picture, nullptr, RGN_COPY);
        }
        BatchShapes(picture, false);
    };
    TestPicture atOnce(kSide, kHeight), waited(kSide, kHeight);
    draw(atOnce, false);
    draw(waited, true);
    for (int y = 0; y < kHeight; ++y)
        for (int x = 0; x < kSide; ++x)
            ASSERT_EQ(atOnce.At(x, y), waited.At(x, y)) << x << ',' << y;
}

TEST(Shapes, APathIsDrawnOnlyWhenStroked) {
    TestPicture picture(4, 3);
    BeginPath(picture);
    Rectangle(picture, 0, 0, 4, 3);
    EXPECT_FALSE(StrokePath(picture));
    EndPath(picture);
    EXPECT_EQ(picture.Ink(), RECT{});
    POINT points[5];
    BYTE types[5];
    EXPECT_EQ(GetPath(picture, points, types, 4), -1);
    ASSERT_EQ(GetPath(picture, points, types, 5), 5);
    EXPECT_EQ(points[0], points[4]);
    EXPECT_TRUE(StrokePath(picture));
    EXPECT_EQ(picture.Rows(), (PictureRows{"####", "#..#", "####"}));
    EXPECT_EQ(GetPath(picture, nullptr, nullptr, 0), -1);
}

} // namespace
