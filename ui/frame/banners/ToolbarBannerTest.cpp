#include "ui/frame/banners/ToolbarBanner.h"

#include "city/City.h"
#include "core/drawing/OffscreenDC.h"
#include "data/testing/TestCity.h"
#include "platform/drawing/Drawing.h"
#include "platform/windows/TestDrive.h"

#include <gmock/gmock.h>

namespace {

constexpr COLORREF kRed = RGB(255, 0, 0), kBlue = RGB(0, 0, 255);
constexpr UINT kPeriod = 5000;

VeskData::byte_string PictureOf(COLORREF colour) {
    const OffscreenDC dc(nullptr, {0, 0, 20, 10});
    FillSolidRect(dc, dc.Rect(), colour);
    const auto path = Testing::ScratchFolder() / "banner.png";
    EXPECT_TRUE(SaveAsPng(dc.Bitmap(), path.string()));
    const std::string bytes = Testing::ReadBytes(path);
    return {bytes.begin(), bytes.end()};
}

std::wstring CityWith(const std::vector<VeskData::byte_string>& pictures, UINT period) {
    VeskData::data_file_content content;
    content.options = VeskData::data_file_options{.abtct = period};
    for (const auto& picture : pictures)
        content.tables.table("banner_toolbar").add_row({{"org", 1u}, {"pict", picture}});
    return VeskData::ScratchDataFile(encode_data_file(content));
}

/// The colours that the banner shows at the start and after each of three periods.
std::vector<COLORREF> Watch(const std::wstring& path) {
    TestDrive drive;
    City city(path);
    const CallbackWindow window(DefWindowProcW);
    ToolbarBanner banner(window.Handle(), city, {});
    banner.SetPosition(5, 5);
    std::vector<COLORREF> colours;
    for (int turn = 0; turn < 4 && banner.GetSize().cx > 0; ++turn, drive.Advance(kPeriod)) {
        const OffscreenDC dc(nullptr, {0, 0, 30, 30});
        banner.Draw(dc);
        colours.push_back(GetPixel(dc, 24, 14));
    }
    return colours;
}

TEST(ToolbarBanner, TurnsThroughThePicturesThatDecode) {
    using namespace testing;
    const VeskData::byte_string damaged{1, 2, 3};
    const std::vector pictures{PictureOf(kRed), damaged, PictureOf(kBlue)};

    EXPECT_THAT(Watch(CityWith(pictures, kPeriod)),
                AnyOf(ElementsAre(kRed, kBlue, kRed, kBlue), ElementsAre(kBlue, kRed, kBlue, kRed)));
    EXPECT_THAT(Watch(CityWith(pictures, 0)), AnyOf(Each(kRed), Each(kBlue)));
    EXPECT_THAT(Watch(CityWith({damaged}, kPeriod)), IsEmpty());
    EXPECT_THAT(Watch(CityWith({}, kPeriod)), IsEmpty());
}

} // namespace
