#include "platform/drawing/Drawing.h"
#include "platform/drawing/pictures/AnyFormat.h"
#include "platform/drawing/testing/TestPicture.h"

#include <gtest/gtest.h>

using Platform::PictureFormat;
using Testing::PictureRows;
using Testing::TestPicture;

namespace {

TEST(WinImage, IsDrawnUprightFromEachFormat) {
    for (const unsigned depth : {1, 4, 8, 24, 32}) {
        fipWinImage picture(2, 3, depth);
        for (unsigned x = 0; x < 2; ++x) {
            if (depth <= 8) {
                picture.Palette()[1] = {0, 0, 255, 0};
                picture.setPixelIndex(x, 2, 1);
            } else {
                picture.setPixelColor(x, 0, {0, 0, 0, 255});
                picture.setPixelColor(x, 2, {0, 0, 255, 255});
            }
        }
        for (const auto format : {PictureFormat::Png, PictureFormat::Bmp, PictureFormat::Ico}) {
            const std::string file = Platform::WritePicture(picture, format);
            const fipWinImage read =
                Platform::ReadPicture({reinterpret_cast<const BYTE*>(file.data()), file.size()}, true);
            TestPicture canvas(2, 4);
            EXPECT_TRUE(read.draw(canvas, {0, 1, 2, 4}));
            EXPECT_EQ(canvas.Rows(), (PictureRows{"..", "rr", depth == 32 ? ".." : "##", "##"}))
                << depth << " " << int(format);
        }
    }
    EXPECT_FALSE(fipWinImage().draw(TestPicture(1, 1), {0, 0, 1, 1}));
}

TEST(WinImage, CopiesBitmaps) {
    const TestPicture colours({"r.b"});
    const BYTE rows[] = {0x80, 0, 0, 0};
    const HBITMAP mask = CreateBitmap(2, 2, 1, 1, rows);
    fipWinImage colour, monochrome;
    ASSERT_TRUE(colour.copyFromBitmap(colours.Handle()) && monochrome.copyFromBitmap(mask));
    DeleteObject(mask);
    EXPECT_EQ(colour.getBitsPerPixel(), 24u) << "nothing is clear";
    EXPECT_EQ(monochrome.getBitsPerPixel(), 1u);

    const TestPicture copy(5, 2);
    colour.draw(copy, {0, 0, 3, 1});
    monochrome.draw(copy, {3, 0, 5, 2});
    EXPECT_EQ(copy.Rows(), (PictureRows{"r.b.#", "...##"}));
    EXPECT_FALSE(colour.copyFromBitmap(nullptr));
}

} // namespace
