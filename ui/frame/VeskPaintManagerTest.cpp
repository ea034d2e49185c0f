#include "ui/frame/VeskPaintManager.h"

#include "core/drawing/OffscreenDC.h"
#include "platform/drawing/Shapes.h"
#include "platform/drawing/WinImage.h"
#include "testing/ErrorOf.h"
#include "ui/frame/theme/ThemeBitmap.h"
#include "ui/frame/theme/ThemeColors.h"

#include <gtest/gtest.h>

namespace {

const VeskPaintManager& Manager() {
    return GetVeskPaintManager();
}

TEST(VeskPaintManager, ColoursComeBySectionAndKey) {
    EXPECT_EQ(Manager().GetThemeColor(L"LumoPopupSearchControl", L"TypeColor"), RGB(48, 130, 96));
    EXPECT_EQ(Manager().GetThemeColor(L"Toolbar", L"TypeColor"), CLR_INVALID);
    EXPECT_EQ(Manager().GetThemeColor(L"Toolbar", L"TypeColor", 7), 7u);

    for (const std::string line : {"Key = 1 2", "Key = 1 2 256", "Key = 1 2 3 4", "Key"})
        EXPECT_EQ(Testing::ErrorOf([&] { ThemeColors("[A] ; remark\n" + line); }), "bad line in the theme: " + line);
}

TEST(VeskPaintManager, ANineGridKeepsItsCornersAndTheirAlpha) {
    // The green of each pixel is its number, counted by rows from the lowest.
    fipWinImage source(3, 3, 32);
    for (BYTE number = 0; number < 9; ++number)
        source.setPixelColor(number % 3, number / 3, {0, number, 0, 100});
    const auto stretched = StretchNineGrid(source, {5, 4}, {1, 1, 1, 1});

    std::string numbers;
    for (unsigned index = 0; index < 5 * 4; ++index) {
        const RGBQUAD pixel = stretched->getPixelColor(index % 5, index / 5);
        numbers += pixel.rgbReserved == 100 ? '0' + pixel.rgbGreen : '?';
    }
    EXPECT_EQ(numbers, "01112"
                       "34445"
                       "34445"
                       "67778");
}

TEST(VeskPaintManager, TheSlidersThumbIsHitWhereItIsDrawn) {
    const SIZE body = Manager().GetSliderBodySize(0);
    const int centre = Manager().GetSliderZoneMark();
    const OffscreenDC dc(nullptr, {0, 0, 100, 200});
    FillSolidRect(dc, dc.Rect(), RGB(255, 255, 255));
    Manager().DrawSlider(dc, {0, 0, body.cx, body.cy}, 0, centre, 0, 1);

    for (int y = 0; y < body.cy; ++y)
        if (GetPixel(dc, 4, y) == Manager().GetColours().accent) {
            EXPECT_TRUE(Manager().HitSliderThumb(0, centre, {4, y})) << y;
        }
    EXPECT_EQ(GetPixel(dc, 4, centre), Manager().GetColours().accent);
    EXPECT_FALSE(Manager().HitSliderThumb(0, centre, {4, centre + 6}));
    EXPECT_LT(Manager().GetSliderTrackEnd(), body.cy);
    EXPECT_EQ(Testing::ErrorOf([] { Manager().GetSliderBodySize(2); }), "Invalid slider state");
    EXPECT_EQ(Testing::ErrorOf([&] { Manager().DrawSlider(dc, {}, 0, 0, 0, 3); }), "Invalid traveler state");
}

TEST(VeskPaintManager, TreeStateImagesAreClearClearCheckedAndMixed) {
    const HIMAGELIST list = Manager().GetTreeStateImages();
    const OffscreenDC dc(nullptr, {0, 0, 64, 16});
    std::string filled;
    for (int index = 0; ImageList_Draw(list, index, dc, 16 * index, 0, ILD_NORMAL); ++index)
        filled += GetPixel(dc, 16 * index + 8, 3) == Manager().GetColours().accent ? '#' : '.';
    ImageList_Destroy(list);
    EXPECT_EQ(filled, "..##");
}

} // namespace
