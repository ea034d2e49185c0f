#include "platform/drawing/ImageList.h"
#include "platform/drawing/testing/TestPicture.h"
#include "platform/programs/Libraries.h"
#include "platform/programs/Resources.h"
#include "platform/system/Errors.h"
#include "platform/text/CodePages.h"
#include "testing/TestFiles.h"

#include <cairo.h>
#include <gtest/gtest.h>

using namespace Testing;

namespace {

struct DibInfo {
    BITMAPINFOHEADER header;
    DWORD colours[3];

    BITMAPINFO* Get() { return reinterpret_cast<BITMAPINFO*>(this); }
};

BITMAPINFOHEADER Header(int width, int height, WORD depth) {
    return {sizeof(BITMAPINFOHEADER), width, height, 1, depth, BI_RGB};
}

TEST(Bitmaps, SectionsLieInMemoryAsTheirHeightSays) {
    for (const int height : {2, -2}) {
        DibInfo info{Header(1, height, 32)};
        void* bits = nullptr;
        TestPicture picture(1, 1);
        picture.Use(CreateDIBSection(nullptr, info.Get(), DIB_RGB_COLORS, &bits, nullptr, 0));
        SetPixel(picture, 0, 0, RGB(1, 2, 3));
        EXPECT_EQ(static_cast<DWORD*>(bits)[height > 0 ? 1 : 0], 0x010203u);
        EXPECT_EQ(GetPixel(picture, 0, 0), RGB(1, 2, 3));
        EXPECT_EQ(GetPixel(picture, 1, 0), CLR_INVALID);
    }
}

TEST(Bitmaps, ImpossibleSectionsTellWhy) {
    const std::pair<BITMAPINFOHEADER, DWORD> cases[] = {{Header(60000, 60000, 32), ERROR_NOT_ENOUGH_MEMORY},
                                                        {Header(1, INT32_MIN, 32), ERROR_NOT_ENOUGH_MEMORY},
                                                        {Header(0, 5, 32), ERROR_INVALID_PARAMETER},
                                                        {Header(5, 5, 8), ERROR_NOT_SUPPORTED}};
    for (const auto& [header, error] : cases) {
        EXPECT_EQ(CreateDIBSection(nullptr, DibInfo{header}.Get(), DIB_RGB_COLORS, nullptr, nullptr, 0), nullptr);
        EXPECT_EQ(GetLastError(), error);
    }
}

TEST(Bitmaps, BitsOfEveryDepthAreRead) {
    const std::pair<WORD, std::vector<BYTE>> cases[] = {
        {1, {0x80, 0, 0, 0, 0x40, 0, 0, 0}},
        {4, {0x10, 0, 0, 0, 0x01, 0, 0, 0}},
        {8, {1, 0, 0, 0, 0, 1, 0, 0}},
        {16, {0x1F, 0, 0, 0x7C, 0, 0x7C, 0x1F, 0}},
        {24, {255, 0, 0, 0, 0, 255, 0, 0, 0, 0, 255, 255, 0, 0, 0, 0}},
        {32, {255, 0, 0, 0, 0, 0, 255, 0, 0, 0, 255, 0, 255, 0, 0, 0}},
    };
    for (const auto& [depth, bits] : cases) {
        DibInfo info{Header(2, 2, depth), {0xFF0000, 0x0000FF}};
        info.header.biClrUsed = 2;
        const TestPicture picture(2, 2);
        EXPECT_EQ(SetDIBits(nullptr, picture.Handle(), 0, 9, bits.data(), info.Get(), DIB_RGB_COLORS), 2);
        EXPECT_EQ(picture.Rows(), (PictureRows{"rb", "br"})) << depth;
    }
}

TEST(Bitmaps, GetDIBitsDescribesAndPadsRows) {
    const TestPicture picture(PictureRows{"r", "b"});
    DibInfo info{{sizeof(BITMAPINFOHEADER)}};
    ASSERT_TRUE(GetDIBits(picture, picture.Handle(), 0, 0, nullptr, info.Get(), DIB_RGB_COLORS));
    EXPECT_EQ(info.header.biHeight, 2);
    EXPECT_EQ(info.header.biSizeImage, 8u);
    info.header.biBitCount = 24;
    std::vector<BYTE> bits(8, 7);
    EXPECT_EQ(GetDIBits(picture, picture.Handle(), 0, 2, bits.data(), info.Get(), DIB_RGB_COLORS), 2);
    EXPECT_EQ(bits, (std::vector<BYTE>{255, 0, 0, 0, 0, 0, 255, 0}));
}

TEST(Bitmaps, PngIsUprightAndOpaque) {
    const TestPicture picture(PictureRows{"r", "b"});
    const std::string path = ScratchFolder() / "карта.png";
    ASSERT_TRUE(SaveAsPng(picture.Handle(), path));
    EXPECT_FALSE(SaveAsPng(picture, path + "/below.png"));
    cairo_surface_t* png = cairo_image_surface_create_from_png(path.c_str());
    const auto* pixels = reinterpret_cast<const DWORD*>(cairo_image_surface_get_data(png));
    EXPECT_EQ(std::vector(pixels, pixels + 2), (std::vector<DWORD>{0xFFFF0000, 0xFF0000FF}));
    cairo_surface_destroy(png);
}

TEST(Blits, CombineSourceAndTarget) {
    constexpr DWORD kBrushWhereSourceIsBlack = 0x00B8074A;
    const std::pair<DWORD, std::string> cases[] = {
        {SRCCOPY, "##.."},   {SRCAND, "###."},     {SRCPAINT, "#..."},
        {SRCINVERT, "#..#"}, {MERGEPAINT, "..#."}, {NOTSRCCOPY, "..##"},
        {DSTINVERT, ".#.#"}, {PATCOPY, "rrrr"},    {kBrushWhereSourceIsBlack, "rr#."}};
    const TestPicture source(PictureRows{"##.."});
    for (const auto& [operation, expected] : cases) {
        TestPicture target(PictureRows{"#.#."});
        target.Use(CreateSolidBrush(kRed));
        BitBlt(target, 0, 0, 4, 1, source, 0, 0, operation);
        EXPECT_EQ(target.Rows()[0], expected) << std::hex << operation;
    }
}

TEST(Blits, ScrollOntoThemselvesAndSkipWhatIsOutsideTheSource) {
    const TestPicture picture(PictureRows{"rb#", "b#r", "#rb"});
    BitBlt(picture, 0, 0, 3, 3, picture, -1, -1, SRCCOPY);
    EXPECT_EQ(picture.Rows(), (PictureRows{"rb#", "brb", "#b#"}));
}

TEST(Blits, CopyAsMuchOfAVeryLargePictureAsTheClippingLets) {
    constexpr int kWidth = 2501, kHeight = 2003;
    constexpr RECT kClip{3, 5, 2490, 1999};
    TestPicture source(kWidth, kHeight), target(kWidth, kHeight);
    const auto colourAt = [](int x, int y) { return RGB(x % 251, y % 241, 1 + y / 241); };
    for (int y = 0; y < kHeight; ++y)
        for (const int x : {0, 3, 1000, 2489, 2490})
            SetPixel(source, x, y, colourAt(x, y));
    IntersectClipRect(target, kClip.left, kClip.top, kClip.right, kClip.bottom);
    const COLORREF before = GetPixel(target, 3, 5);
    BitBlt(target, 0, 1, kWidth, kHeight, source, 0, 0, SRCCOPY);
    ExtSelectClipRgn(target, nullptr, RGN_COPY);

    int wrong = 0;
    for (int y = 0; y < kHeight; ++y)
        for (const int x : {0, 3, 1000, 2489, 2490})
            wrong += GetPixel(target, x, y) != (PtInRect(&kClip, {x, y}) ? colourAt(x, y - 1) : before);
    EXPECT_EQ(wrong, 0);
}

TEST(Blits, StretchMirrorAndAverage) {
    const TestPicture source(PictureRows{"rb", "#."});
    const TestPicture target(5, 2);
    StretchBlt(target, 3, 0, -4, 2, source, 0, 0, 2, 2, SRCCOPY);
    EXPECT_EQ(target.Rows(), (PictureRows{"bbrr.", "..##."}));
    SetStretchBltMode(target, HALFTONE);
    StretchBlt(target, 0, 0, 1, 1, source, 0, 0, 2, 2, SRCCOPY);
    EXPECT_EQ(GetPixel(target, 0, 0), RGB(128, 64, 128));
}

TEST(Blits, MonochromeMasksTakeTextAndBackgroundColours) {
    const TestPicture colours(PictureRows{"rbr#"});
    TestPicture mask(1, 1);
    mask.Use(CreateBitmap(4, 1, 1, 1, nullptr));
    SetBkColor(colours, kRed);
    BitBlt(mask, 0, 0, 4, 1, colours, 0, 0, SRCCOPY);
    SetBkColor(colours, kWhite);
    SetTextColor(colours, kBlue);
    BitBlt(colours, 0, 0, 4, 1, mask, 0, 0, SRCCOPY);
    EXPECT_EQ(colours.Rows()[0], ".b.b");
}

TEST(Blits, BlendByAlpha) {
    const TestPicture source(PictureRows{"rb"});
    const TestPicture target(PictureRows{".b"});
    source.At(0, 0) = 0x80800000;
    AlphaBlend(target, 0, 0, 1, 1, source, 0, 0, 1, 1, {AC_SRC_OVER, 0, 255, AC_SRC_ALPHA});
    EXPECT_EQ(GetPixel(target, 0, 0), RGB(255, 127, 127));
    AlphaBlend(target, 1, 0, 1, 1, source, 0, 0, 1, 1, {AC_SRC_OVER, 0, 51, 0});
    EXPECT_EQ(GetPixel(target, 1, 0), RGB(26, 0, 204));
}

TEST(ImageLists, CutStripsAndDrawWithoutTheMaskColour) {
    const TestPicture strip(PictureRows{"r#br"});
    const HIMAGELIST list = ImageList_Create(4, 1, ILC_COLORDDB | ILC_MASK, 0, 1);
    const TestPicture twoImages(PictureRows{"rr##bbrr"});
    EXPECT_EQ(ImageList_AddMasked(list, twoImages.Handle(), kRed), 0);
    EXPECT_EQ(ImageList_Add(list, strip.Handle(), nullptr), 2);

    const TestPicture target(5, 3);
    for (int index = 0; index < 3; ++index)
        ImageList_Draw(list, index, target, 1, index, ILD_TRANSPARENT);
    EXPECT_FALSE(ImageList_Draw(list, 3, target, 0, 0, ILD_NORMAL));
    EXPECT_EQ(target.Rows(), (PictureRows{"...##", ".bb..", ".r#br"}));
    EXPECT_TRUE(ImageList_Destroy(list));
}

TEST(ImageLists, LoadAModulesStripWithoutTheCornersColour) {
    const HMODULE module =
        LoadLibraryW(Platform::FromUtf8(Testing::BuildPath("tests/libother_module.so").native()).c_str());
    const auto load = [&](int id) {
        return ImageList_LoadImageW(module, MAKEINTRESOURCEW(id), 2, 7, CLR_DEFAULT, IMAGE_BITMAP, LR_CREATEDIBSECTION);
    };
    const HIMAGELIST list = load(280);
    const TestPicture target(2, 2);
    for (int index = 0; index < 2; ++index)
        ImageList_Draw(list, index, target, 0, index, ILD_TRANSPARENT);
    EXPECT_FALSE(ImageList_Draw(list, 2, target, 0, 0, ILD_TRANSPARENT));
    EXPECT_EQ(target.Rows(), (PictureRows{".#", "b."}));
    EXPECT_TRUE(ImageList_Destroy(list));
    EXPECT_EQ(load(281), nullptr);
    FreeLibrary(module);
}

TEST(Icons, KeepMaskAndHotSpot) {
    const TestPicture colours(PictureRows{"rb"});
    const TestPicture mask(PictureRows{".#"});
    const ICONINFO given{FALSE, 1, 0, mask.Handle(), colours.Handle()};
    const HICON cursor = CreateIconIndirect(&given);
    TestPicture target(PictureRows{"###"});
    DrawIconEx(target, 1, 0, cursor, 0, 0, 0, nullptr, DI_NORMAL);
    EXPECT_EQ(target.Rows()[0], "##b");

    ICONINFO info;
    ASSERT_TRUE(GetIconInfo(cursor, &info));
    EXPECT_EQ(info.xHotspot, 1u);
    target.Use(info.hbmColor);
    EXPECT_EQ(GetPixel(target, 1, 0), kBlue);
    target.Use(info.hbmMask);
    EXPECT_EQ(GetPixel(target, 0, 0), kWhite);
    EXPECT_EQ(GetPixel(target, 1, 0), kBlack);
    EXPECT_TRUE(DestroyIcon(cursor));
}

} // namespace
