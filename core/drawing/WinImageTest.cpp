#include "core/drawing/WinImage.h"

#include "core/drawing/LoadImage.h"
#include "core/drawing/OffscreenDC.h"
#include "platform/drawing/Drawing.h"
#include "platform/drawing/testing/EncodePicture.h"
#include "platform/system/FreeMemory.h"
#include "testing/Damage.h"

#include <gtest/gtest.h>

#include <sys/resource.h>

namespace {

/// Red above, and below a blue that is transparent where the depth allows it.
std::string Encoded(FREE_IMAGE_FORMAT format, unsigned depth) {
    constexpr unsigned kSide = 16;
    fipImage image(FIT_BITMAP, kSide, kSide, 32);
    RGBQUAD red{0, 0, 255, 255}, blue{255, 0, 0, 0};
    for (unsigned i = 0; i < kSide * kSide; ++i)
        image.setPixelColor(i % kSide, i / kSide, i / kSide >= kSide / 2 ? &red : &blue);
    if (depth < 32)
        image.convertTo24Bits();
    if (depth == 8)
        image.colorQuantize(FIQ_WUQUANT);
    return Testing::EncodePicture(image, format);
}

constexpr std::pair<FREE_IMAGE_FORMAT, unsigned> kFormats[] = {
    {FIF_PNG, 32}, {FIF_GIF, 8}, {FIF_JPEG, 24}, {FIF_ICO, 24}, {FIF_BMP, 24}};

TEST(WinImage, LoadsTheFiveFormatsAndDrawsThemUpright) {
    for (const auto& [format, depth] : kFormats) {
        const auto image = LoadImageFromMemory(Tesvil::as_bytes(Encoded(format, depth)));
        ASSERT_TRUE(image) << format;
        const OffscreenDC dc(nullptr, {10, 10, 42, 42});
        PatBlt(dc, 10, 10, 32, 32, WHITENESS);
        EXPECT_TRUE(image->draw(dc, dc.Rect()));
        EXPECT_NEAR(GetRValue(GetPixel(dc, 40, 11)), 255, 8) << format;
        EXPECT_NEAR(GetBValue(GetPixel(dc, 40, 11)), 0, 8) << format;
        EXPECT_NEAR(GetGValue(GetPixel(dc, 40, 40)), depth == 32 ? 255 : 0, 8) << format;
    }
    for (const std::string& bytes : {std::string(), std::string("no picture at all"), Encoded(FIF_TIFF, 24)})
        EXPECT_FALSE(LoadImageFromMemory(Tesvil::as_bytes(bytes)));
}

TEST(WinImage, CopiesBitmaps) {
    const OffscreenDC dc(nullptr, {0, 0, 3, 2});
    SetPixel(dc, 2, 0, RGB(1, 2, 3));
    const BYTE rows[] = {0x80, 0, 0, 0};
    const HBITMAP mask = CreateBitmap(2, 2, 1, 1, rows);
    fipWinImage colour, monochrome;
    ASSERT_TRUE(colour.copyFromBitmap(dc.Bitmap()) && monochrome.copyFromBitmap(mask));
    DeleteObject(mask);

    const OffscreenDC copy(nullptr, {0, 0, 5, 2});
    colour.draw(copy, {0, 0, 3, 2});
    monochrome.draw(copy, {3, 0, 5, 2});
    EXPECT_EQ(GetPixel(copy, 2, 0), RGB(1, 2, 3));
    EXPECT_EQ(GetPixel(copy, 3, 0), RGB(255, 255, 255));
    EXPECT_EQ(GetPixel(copy, 3, 1), 0u);
    EXPECT_FALSE(colour.copyFromBitmap(nullptr));
}

TEST(WinImage, AGifThatClaimsGigabytesIsRefused) {
    std::string gif = Encoded(FIF_GIF, 8);
    gif.replace(gif.rfind(std::string("\x10\0\x10\0", 4)), 4, 4, '\xFF');
    EXPECT_FALSE(LoadImageFromMemory(Tesvil::as_bytes(gif)));
}

#ifndef __SANITIZE_ADDRESS__ // which has its own memory
TEST(WinImage, ManyGifsTakeNoNewMemoryFromTheSystem) {
    KeepLargeBlocksApart();
    const std::string gif = Encoded(FIF_GIF, 8);
    const auto countNewPages = [&] {
        rusage before{}, after{};
        getrusage(RUSAGE_SELF, &before);
        for (int turn = 0; turn < 20; ++turn)
            LoadImageFromMemory(Tesvil::as_bytes(gif));
        getrusage(RUSAGE_SELF, &after);
        return after.ru_minflt - before.ru_minflt;
    };
    countNewPages(); // the first may
    EXPECT_LT(countNewPages(), 1000);
}
#endif

TEST(WinImage, AnIconOfAnImpossibleDepthIsRefused) {
    constexpr std::size_t kDepthOffset = 36;
    std::string icon = Encoded(FIF_ICO, 24);
    icon[kDepthOffset] = '\x98';
    EXPECT_FALSE(LoadImageFromMemory(Tesvil::as_bytes(icon)));
}

TEST(WinImage, DamagedFilesLoadOrGiveNothing) {
    for (const auto& [format, depth] : kFormats) {
        const std::string good = Encoded(format, depth);
        for (unsigned seed = 0; seed < Testing::DamageRounds(40); ++seed) {
            const auto image = LoadImageFromMemory(Tesvil::as_bytes(Testing::Damaged(good, seed)));
            EXPECT_TRUE(!image || image->isValid());
        }
    }
}

} // namespace
