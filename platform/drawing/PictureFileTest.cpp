#include "platform/drawing/PictureFile.h"

#include "platform/drawing/Drawing.h"
#include "platform/drawing/PicturePixels.h"
#include "platform/drawing/pictures/AnyFormat.h"
#include "testing/Damage.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

using Platform::PictureFormat;

namespace {

/// Of 32 by 32 pixels: red at the left; at the right a blue that is transparent in 32 bits.
std::string Encoded(PictureFormat format, unsigned depth) {
    fipWinImage image(32, 32, depth);
    for (unsigned i = 0; i < 32 * 32; ++i)
        image.setPixelColor(i % 32, i / 32, i % 32 < 16 ? RGBQUAD{0, 0, 255, 255} : RGBQUAD{255, 0, 0, 0});
    return Platform::WritePicture(image, format);
}

constexpr std::pair<PictureFormat, unsigned> kFormats[] = {
    {PictureFormat::Png, 32}, {PictureFormat::Jpeg, 24}, {PictureFormat::Bmp, 24}, {PictureFormat::Ico, 24}};

HICON IconOf(const std::string& file, SIZE size = {32, 32}) {
    return Platform::CreateIconFromPictureFile({reinterpret_cast<const BYTE*>(file.data()), file.size()}, size);
}

TEST(PictureFile, GivesAnIconOfTheSize) {
    const HDC dc = CreateCompatibleDC(nullptr);
    const HBITMAP bitmap = CreateCompatibleBitmap(dc, 32, 32);
    SelectObject(dc, bitmap);
    for (const auto& [format, depth] : kFormats) {
        const HICON whole = IconOf(Encoded(format, depth)), small = IconOf(Encoded(format, depth), {8, 16});
        PatBlt(dc, 0, 0, 32, 32, WHITENESS);
        EXPECT_TRUE(DrawIconEx(dc, 0, 0, whole, 0, 0, 0, nullptr, DI_NORMAL)) << int(format);
        EXPECT_NEAR(GetBValue(GetPixel(dc, 28, 8)), 255, 2) << int(format);
        EXPECT_NEAR(GetRValue(GetPixel(dc, 28, 8)), depth == 32 ? 255 : 0, 2) << int(format);
        EXPECT_NEAR(GetRValue(GetPixel(dc, 4, 8)), 255, 2) << int(format);

        PatBlt(dc, 0, 0, 32, 32, WHITENESS);
        EXPECT_TRUE(DrawIconEx(dc, 0, 0, small, 0, 0, 0, nullptr, DI_NORMAL)) << int(format);
        for (const auto& [row, green] : {std::pair(3, 255), {4, 0}, {11, 0}, {12, 255}})
            EXPECT_NEAR(GetGValue(GetPixel(dc, 1, row)), green, 2) << int(format) << row;
        // No blue shines through at the transparent part's edge.
        EXPECT_EQ(GetRValue(GetPixel(dc, 4, 6)) == 255, depth == 32) << int(format);
        DestroyIcon(whole);
        DestroyIcon(small);
    }
    DeleteDC(dc);
    DeleteObject(bitmap);
}

TEST(PictureFile, ShrinksToAFileOfTheSameFormat) {
    const auto shrink = [](const std::string& file) {
        return Platform::ShrinkPictureFile({reinterpret_cast<const BYTE*>(file.data()), file.size()}, {16, 20});
    };
    for (const auto& [format, depth] : kFormats) {
        const std::string whole = Encoded(format, depth), smaller = shrink(whole);
        ASSERT_FALSE(smaller.empty()) << int(format);
        EXPECT_EQ(smaller.substr(0, 2), whole.substr(0, 2));
        EXPECT_EQ(shrink(smaller), "") << "it fits";
        const HICON icon = IconOf(smaller, {16, 16});
        EXPECT_TRUE(icon) << int(format);
        DestroyIcon(icon);
    }
    EXPECT_EQ(shrink("no picture"), "");
}

TEST(PictureFile, MakesAPngOfAGif) {
    const std::string gif = Testing::ReadBytes(Testing::SourcePath("platform/drawing/pictures/testing/animation.gif"));
    const std::span bytes(reinterpret_cast<const BYTE*>(gif.data()), gif.size());
    for (const std::string& file :
         {Platform::ShrinkPictureFile(bytes, {2, 2}), Platform::FinishPictureFile(bytes, {2, 2}, 1, 0xFFFFFFFF)}) {
        const auto png = Platform::ReadPng({reinterpret_cast<const BYTE*>(file.data()), file.size()});
        ASSERT_EQ(png.getSize(), (SIZE{2, 2}));
        EXPECT_EQ(png.getPixelColor(0, 0).rgbBlue, 255);
    }
    EXPECT_EQ(Platform::ShrinkPictureFile(bytes, {4, 3}), "") << "it fits";
}

TEST(PictureFile, FinishesAPictureInAnotherSizeAndColour) {
    const auto finish = [](const std::string& file, double scale, DWORD tint) {
        return Platform::FinishPictureFile({reinterpret_cast<const BYTE*>(file.data()), file.size()}, {48, 48}, scale,
                                           tint);
    };
    const auto at = [](const std::string& file, POINT point) {
        const auto pixels =
            Platform::ReadPicturePixels({reinterpret_cast<const BYTE*>(file.data()), file.size()}, {99, 99});
        return pixels && point.x < pixels->Width() ? pixels->Row(point.y)[point.x] : 0;
    };
    const std::string red = Encoded(PictureFormat::Png, 32), dark = finish(red, 1, 0x80800000);
    EXPECT_EQ(at(dark, {8, 8}), 0x80800000u);
    EXPECT_EQ(at(finish(red, 0.5, 0xFFFFFFFF), {4, 4}), 0xFFFF0000u);
    EXPECT_EQ(at(finish(red, 0.5, 0xFFFFFFFF), {16, 4}), 0u) << "outside";
    EXPECT_EQ(at(finish(red, 9, 0xFFFFFFFF), {20, 47}), 0xFFFF0000u) << "of 48 by 48 pixels";
    EXPECT_EQ(finish("no picture", 1, 0), "");
}

TEST(PictureFile, RefusesOtherAndDamagedFiles) {
    for (const std::string& file : {std::string(), std::string("no picture")})
        EXPECT_EQ(IconOf(file), nullptr);
    for (const auto& [format, depth] : kFormats)
        for (unsigned seed = 0; seed < Testing::DamageRounds(40); ++seed)
            DestroyIcon(IconOf(Testing::Damaged(Encoded(format, depth), seed), {8, 8}));
}

} // namespace
