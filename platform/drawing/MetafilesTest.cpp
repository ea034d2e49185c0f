#include "platform/drawing/Metafiles.h"

#include "platform/drawing/Drawing.h"
#include "platform/drawing/testing/TestPicture.h"

#include <array>
#include <functional>
#include <gtest/gtest.h>

using namespace Testing;

namespace {

/// 96 pixels of the screen.
constexpr RECT kInch{0, 0, 2540, 2540};

HENHMETAFILE Record(const std::function<void(HDC)>& draw, const RECT& frame = kInch) {
    const HDC dc = CreateEnhMetaFileW(nullptr, &frame);
    draw(dc);
    return CloseEnhMetaFile(dc);
}

void PlayOnce(HDC dc, HENHMETAFILE metafile, const RECT& rect) {
    EXPECT_TRUE(PlayEnhMetaFile(dc, metafile, &rect));
    EXPECT_TRUE(DeleteEnhMetaFile(metafile));
}

TEST(Metafiles, ReplayWhatPixelsWouldHaveShown) {
    const TestPicture source({"r#", "b."});
    const std::pair<const char*, std::function<void(HDC)>> drawings[] = {
        {"frame", [](HDC dc) { Rectangle(dc, 1, 1, 7, 5); }},
        {"origins and clipping",
         [](HDC dc) {
             SetViewportOrgEx(dc, 2, 2, nullptr);
             ExcludeClipRect(dc, 0, 1, 2, 2);
             PatBlt(dc, -1, 0, 5, 4, BLACKNESS);
         }},
        {"blit beyond its source", [&](HDC dc) { BitBlt(dc, 2, 2, 4, 4, source, -1, 0, SRCCOPY); }},
        {"mirrored blit", [&](HDC dc) { StretchBlt(dc, 4, 2, -2, 2, source, 0, 0, 2, 2, SRCCOPY); }},
        {"hatch",
         [](HDC dc) {
             const HBRUSH hatch = CreateHatchBrush(HS_CROSS, kBlue);
             const RECT area{1, 0, 8, 8};
             FillRect(dc, &area, hatch);
             DeleteObject(hatch);
         }},
    };
    for (const auto& [name, draw] : drawings) {
        SCOPED_TRACE(name);
        TestPicture direct(8, 8), replayed(8, 8);
        draw(direct);
        PlayOnce(replayed, Record(draw), {0, 0, 96, 96});

        // The round ends of a line leave its corners a shade lighter.
        PictureRows rows = replayed.Rows();
        for (std::string& row : rows)
            std::ranges::replace(row, '?', '#');
        EXPECT_EQ(rows, direct.Rows());
    }
}

TEST(Metafiles, AreStretchedAlsoWhenNestedAndKeepToTheirFrame) {
    const HENHMETAFILE inner = Record([](HDC dc) { PatBlt(dc, 48, 24, 500, 24, BLACKNESS); });
    const HENHMETAFILE outer = Record([&](HDC dc) { PlayOnce(dc, inner, {0, 0, 48, 48}); });

    TestPicture picture(100, 100);
    SetViewportOrgEx(picture, 10, 20, nullptr);
    PlayOnce(picture, outer, {0, 0, 24, 48});
    EXPECT_EQ(picture.Ink(), (RECT{16, 26, 22, 32}));
}

TEST(Metafiles, ShapesKeepTheirPlacesWhereTheyShrinkMuch) {
    constexpr RECT kThousandPixels{0, 0, 26458, 26458};
    TestPicture picture(100, 100);
    PlayOnce(picture, Record([](HDC dc) { PatBlt(dc, 900, 900, 50, 50, BLACKNESS); }, kThousandPixels),
             {0, 0, 100, 100});
    EXPECT_EQ(picture.Ink(), (RECT{90, 90, 95, 95}));
}

TEST(Metafiles, ShrinkToVeryWidePicturesToo) {
    constexpr RECT kHundredInches{0, 0, 254000, 2540};
    TestPicture picture(9000, 4);
    PlayOnce(picture, Record([](HDC dc) { PatBlt(dc, 0, 0, 9600, 96, BLACKNESS); }, kHundredInches), {0, 0, 9000, 4});
    EXPECT_EQ(picture.Ink(), (RECT{0, 0, 9000, 4}));
}

/// Where the ink of a stretch of columns has its middle.
double Middle(const TestPicture& picture, int left, int right, int height) {
    double ink = 0, moment = 0;
    for (int x = left; x < right; ++x) {
        for (int y = 0; y < height; ++y) {
            const int darkness = 255 - GetGValue(GetPixel(picture, x, y));
            ink += darkness;
            moment += darkness * (x + 0.5);
        }
    }
    return moment / ink;
}

TEST(Metafiles, LettersKeepTheirDistancesWhereTheyShrink) {
    constexpr int kLetters = 8, kDistance = 67, kShrunk = 8;
    constexpr RECT kSixInches{0, 0, 6 * 2540, 2540};
    TestPicture picture(6 * 96 / kShrunk, 96 / kShrunk);
    const HFONT font = CreateFontIndirectW(std::array{LOGFONTW{.lfHeight = -80}}.data());
    PlayOnce(picture,
             Record(
                 [&](HDC dc) {
                     SelectObject(dc, font);
                     const std::vector<int> distances(kLetters, kDistance);
                     ExtTextOutW(dc, 0, 0, 0, nullptr, L"llllllll", kLetters, distances.data());
                 },
                 kSixInches),
             {0, 0, 6 * 96 / kShrunk, 96 / kShrunk});
    DeleteObject(font);

    const auto middleOf = [&](int letter) {
        const int left = letter * kDistance / kShrunk;
        return Middle(picture, left, left + kDistance / kShrunk, 96 / kShrunk);
    };
    for (int letter = 1; letter < kLetters; ++letter)
        EXPECT_NEAR(middleOf(letter) - middleOf(0), letter * kDistance / static_cast<double>(kShrunk), 0.3);
}

} // namespace
