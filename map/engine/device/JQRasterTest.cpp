#include "map/engine/device/JQRaster.h"

#include "map/engine/device/BitmapFile.h"
#include "map/engine/device/JQResourceManager.h"
#include "map/engine/device/RasterIconTable.h"
#include "map/engine/device/testing/Canvas.h"
#include "platform/drawing/WinImage.h"
#include "testing/Damage.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

#include <future>

namespace jqMap {
namespace {

constexpr COLORREF kMagenta = RGB(255, 0, 255);

std::string SampleBitmap() {
    const std::vector<BYTE> file = MakeBitmapFile(2, 2, std::array{kMagenta, kRed, kGreen, kBlue});
    return {file.begin(), file.end()};
}

std::string DataOf(const JQRaster& raster) {
    return {raster.GetData(), raster.GetData() + raster.GetDataSize()};
}

/// Counts rows from the top.
RGBQUAD PixelOf(const JQRaster& raster, int x, int y) {
    return raster.GetImage()->getPixelColor(x, raster.GetHeight() - 1 - y);
}

template <class... Arguments>
std::string ErrorOf(Arguments... arguments) {
    try {
        JQRaster raster(arguments...);
    } catch (const std::runtime_error& error) {
        return error.what();
    }
    return "";
}

TEST(Raster, AFileKeepsItsBytesAndABitmapsCornerColourIsItsBackground) {
    const JQRaster raster(Testing::WriteScratchFile("sample.bmp", SampleBitmap()).wstring());
    EXPECT_EQ(DataOf(raster), SampleBitmap());
    const RGBQUAD background = raster.GetImage()->background.value();
    EXPECT_EQ(RGB(background.rgbRed, background.rgbGreen, background.rgbBlue), kMagenta);
}

TEST(Raster, OtherBytesThanPngAreEncodedOnceForAllThreads) {
    const std::string bitmap = SampleBitmap();
    const JQRaster raster(bitmap.data(), bitmap.size());
    auto other = std::async(std::launch::async, [&] { return raster.GetData(); });
    EXPECT_EQ(raster.GetData(), other.get());

    const std::string png = DataOf(raster) + "kept";
    EXPECT_EQ(png.substr(1, 3), "PNG");
    const JQRaster again(png.data(), png.size());
    EXPECT_EQ(DataOf(again), png);
    EXPECT_EQ(PixelOf(again, 0, 1).rgbGreen, GetGValue(kGreen));
}

TEST(Raster, InAPaletteTheFirstEntryOfTheCornerColourBecomesTransparent) {
    const BITMAPINFOHEADER header{sizeof header, 2, 1, 1, 4, BI_RGB, 0, 0, 0, 0, 0};
    std::vector<BYTE> bitmap(sizeof header + 16 * sizeof(RGBQUAD) + 4);
    std::memcpy(bitmap.data(), &header, sizeof header);
    bitmap[sizeof header + 2 * sizeof(RGBQUAD)] = bitmap[sizeof header + 5 * sizeof(RGBQUAD)] = 200;
    bitmap[bitmap.size() - 4] = 0x50;
    const std::vector<BYTE> file = AddBitmapFileHeader(bitmap);
    EXPECT_EQ(JQRaster(file.data(), file.size()).GetImage()->paletteAlpha, (std::vector<BYTE>{255, 255, 0}));
}

TEST(Raster, AnIconsMaskBecomesAlpha) {
    const std::uint32_t pixels[] = {0xFF0000, 0x0000FF};
    const BYTE maskRow[] = {0x40, 0};
    const GdiObject colours(CreateBitmap(2, 1, 1, 32, pixels)), mask(CreateBitmap(2, 1, 1, 1, maskRow));
    const ICONINFO info{TRUE, 0, 0, static_cast<HBITMAP>(mask.get()), static_cast<HBITMAP>(colours.get())};
    const HICON icon = CreateIconIndirect(&info);
    const JQRaster raster(icon);
    DestroyIcon(icon);
    EXPECT_EQ(PixelOf(raster, 0, 0).rgbRed, 255);
    EXPECT_EQ(PixelOf(raster, 0, 0).rgbReserved, 255);
    EXPECT_EQ(PixelOf(raster, 1, 0).rgbReserved, 0);
}

TEST(Raster, AnIconFilesMaskBecomesAlpha) {
    const std::string icon = std::string("\0\0\1\0\1\0"
                                         "\2\1\0\0\1\0\x18\0\x34\0\0\0\x16\0\0\0",
                                         22);
    const BITMAPINFOHEADER header{sizeof header, 2, 2, 1, 24, BI_RGB, 0, 0, 0, 0, 0};
    const std::string rows("\0\0\xFF\0\0\0\0\0"
                           "\x40\0\0\0",
                           12);
    const std::string file = icon + std::string(reinterpret_cast<const char*>(&header), sizeof header) + rows;
    const JQRaster raster(file.data(), file.size());
    EXPECT_EQ(PixelOf(raster, 0, 0).rgbRed, 255);
    EXPECT_EQ(PixelOf(raster, 0, 0).rgbReserved, 255);
    EXPECT_EQ(PixelOf(raster, 1, 0).rgbReserved, 0);
}

TEST(Raster, ABitmapFileWhoseFourthBytesAreUnusedIsOpaque) {
    const BITMAPINFOHEADER header{sizeof header, 2, 1, 1, 32, BI_RGB, 0, 0, 0, 0, 0};
    std::vector<BYTE> bitmap(sizeof header + 2 * sizeof(DWORD));
    std::memcpy(bitmap.data(), &header, sizeof header);
    bitmap[sizeof header + 2] = 0xFF;
    const std::vector<BYTE> file = AddBitmapFileHeader(bitmap);

    Canvas canvas(2, 1);
    JQRaster(file.data(), file.size()).GetImage()->draw(canvas.GetDC(), {0, 0, 2, 1});
    EXPECT_EQ(canvas.At(0, 0), kRed);
    EXPECT_EQ(canvas.At(1, 0), kBlack);
}

TEST(Raster, ACopyHasPixelsOfItsOwn) {
    Canvas canvas(3, 2);
    const JQRaster raster(static_cast<HBITMAP>(GetCurrentObject(canvas.GetDC(), OBJ_BITMAP)));
    const JQRaster copy(raster.GetImage(), true), shared(raster.GetImage(), false);
    raster.GetImage()->setPixelColor(2, 0, {});
    EXPECT_EQ(PixelOf(copy, 2, 1).rgbRed, GetRValue(kPaper));
    EXPECT_EQ(PixelOf(shared, 2, 1).rgbRed, 0);
}

TEST(Raster, EachSourceHasItsError) {
    EXPECT_EQ(ErrorOf((Testing::ScratchFolder() / "absent.png").wstring()), "can't open file");
    EXPECT_EQ(ErrorOf(Testing::WriteScratchFile("empty.png", "").wstring()), "invalid image format");
    EXPECT_EQ(ErrorOf("text", 0), "invlaid image buffer");
    EXPECT_EQ(ErrorOf("text", 4), "invalid image format");
    EXPECT_EQ(ErrorOf(HBITMAP{}), "invalid bitmap handle");
    EXPECT_EQ(ErrorOf(HICON{}), "invalid icon handle");
    EXPECT_EQ(ErrorOf(std::shared_ptr<fipWinImage>(), true), "invalid source image");
    EXPECT_EQ(ErrorOf(64000, HINSTANCE{}), "resource is not available");
    EXPECT_EQ(ErrorOf(997, HINSTANCE{}, L"ZIP"), "invalid image format");

    JQResourceManager manager;
    EXPECT_EQ(manager.GetRaster(64000), nullptr);
    EXPECT_EQ(manager.GetCursor(64000), nullptr);
}

TEST(Raster, DamagedBytesGiveAnErrorOrAPicture) {
    const std::string bitmap = SampleBitmap();
    for (const std::string& sound : {bitmap, DataOf(JQRaster(bitmap.data(), bitmap.size()))})
        for (unsigned seed = 0; seed < Testing::DamageRounds(100); ++seed) {
            const std::string damaged = Testing::Damaged(sound, seed);
            const std::string error = ErrorOf(damaged.data(), int(damaged.size()));
            EXPECT_TRUE(error.empty() || error == "invalid image format" || damaged.empty()) << error;
        }
}

TEST(RasterIconTable, TheLastThresholdNotAboveTheScaleHolds) {
    const auto make = [] { return std::make_shared<JQRaster>(std::make_shared<fipWinImage>(), false); };
    const auto near = make(), far = make(), selected = make();
    RasterIconTable table;
    table.Add("stop", 5000, near, selected);
    table.Add("stop", 20000, far, nullptr);
    table.Add("stop", 5000, make(), make());
    EXPECT_EQ(table.Lookup("stop", 4999, false), nullptr);
    EXPECT_EQ(table.Lookup("stop", 7000, false), near);
    EXPECT_EQ(table.Lookup("stop", 19999, true), selected);
    EXPECT_EQ(table.Lookup("stop", 20000, false), far);
    EXPECT_EQ(table.Lookup("Stop", 20000, false), nullptr);
}

} // namespace
} // namespace jqMap
