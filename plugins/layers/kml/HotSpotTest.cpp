#include "plugins/layers/kml/HotSpot.h"

#include <gtest/gtest.h>

namespace LumoLayer {
namespace {

constexpr SIZE kPicture{64, 32};

std::pair<double, double> PairOf(const THotSpot& spot) {
    return {spot.x, spot.y};
}

TEST(HotSpot, CountsFromTheLowerEdge) {
    const std::pair<TKMLVec2, std::pair<double, double>> cases[] = {
        {{}, {0.5, 0.5}},
        {{L"16", L"8", L"pixels", L"pixels"}, {0.25, 0.75}},
        {{L"16", L"8", L"insetPixels", L"INSETPIXELS"}, {0.75, 0.25}},
        {{L"0.5", L"0", L"fraction", L"fraction"}, {0.5, 1}},
        {{L"0.5", L"8", L"", L"pixels"}, {0.5, 0.75}},
        {{L"0.5", L"", L"", L""}, {0.5, 0}}};
    for (const auto& [written, read] : cases)
        EXPECT_EQ(PairOf(ReadHotSpot(written, kPicture)), read) << written.x << written.y;
}

TEST(HotSpot, OnlyBuiltInIconsOfOurFilesCountFromAbove) {
    const TKMLVec2 top{L"0", L"1", L"fraction", L"fraction"};
    const std::pair<const wchar_t*, double> cases[] = {
        {L"defflag1.png", 1}, {L"2_defnote.png", 1}, {L"ylw-pushpin.png", 0}, {L"2_pin.png", 0}};
    for (const auto& [name, y] : cases) {
        const THotSpot spot = ReadOwnHotSpot(top, kPicture, name);
        EXPECT_EQ(spot.y, y) << name;
        EXPECT_EQ(WriteOwnHotSpot(spot, name), top) << name;
    }
    EXPECT_EQ(WriteHotSpot({0, 1}), TKMLVec2(L"0", L"0", L"fraction", L"fraction"));
}

} // namespace
} // namespace LumoLayer
