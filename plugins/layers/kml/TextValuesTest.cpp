#include "plugins/layers/kml/TextValues.h"

#include "plugins/layers/kml/CoordinatesText.h"

#include <gtest/gtest.h>

namespace LumoLayer {
namespace {

TEST(TextValues, ColoursAndFlags) {
    EXPECT_EQ(IntToKMLColor(static_cast<int>(0xFF0000FF)), L"ff0000ff");
    EXPECT_EQ(IntToKMLColor(0x99), L"00000099");
    EXPECT_EQ(KMLColorToInt(L"FF0000ff"), static_cast<int>(0xFF0000FF));
    EXPECT_EQ(KMLColorToInt(L"990000"), 0x990000);
    for (const wchar_t* bad : {L"", L"red", L"ff00zz", L"-1", L"112233445"})
        EXPECT_EQ(KMLColorToInt(bad), 0);
    EXPECT_TRUE(KMLTextIsTrue(L"1") && KMLTextIsTrue(L"no"));
    EXPECT_FALSE(KMLTextIsTrue(L"0") || KMLTextIsTrue(L""));
}

TEST(TextValues, NumbersHaveAPointInEveryLocale) {
    EXPECT_EQ(KMLTextToFloat(L" 37.618423\n"), 37.618423);
    EXPECT_EQ(KMLTextToFloat(L"+1.5E2"), 150);
    for (const wchar_t* bad : {L"", L"37,6", L"1.5x", L"nan", L"inf", L"1e999", L"+-1"})
        EXPECT_EQ(KMLTextToFloat(bad), 0) << bad;
    EXPECT_EQ(FloatToKMLText(0.1 + 0.2), L"0.3");
    EXPECT_EQ(FloatToKMLText(55.7520233333333), L"55.7520233333333");
    EXPECT_EQ(FloatToKMLText(-12), L"-12");
}

TEST(TextValues, OnlyEightDigitsAreHexadecimal) {
    const std::pair<const wchar_t*, int> cases[] = {{L"00000012", 18},     {L"0000000a", 10}, {L"10", 10},
                                                    {L"2.5", 3},           {L"1.500000", 2},  {L"0.4", 0},
                                                    {L"1e99", 2147483647}, {L"5A", 0},        {L"", 0}};
    for (const auto& [text, value] : cases)
        EXPECT_EQ(HexOrDecimalToInt(text), value) << text;
}

TEST(TextValues, TheBareNameNeverLeavesAFolder) {
    const std::pair<const wchar_t*, const wchar_t*> cases[] = {{L"C:\\layers\\icon.png", L"icon.png"},
                                                               {L"files/icon.png", L"icon.png"},
                                                               {L"icon.png", L"icon.png"},
                                                               {L"http://host.ru/a/i.png", L"i.png"},
                                                               {L"a.b/name", L""},
                                                               {L"name", L""},
                                                               {L"x/../evil", L""},
                                                               {L"x.png/..", L""},
                                                               {L"..", L""},
                                                               {L"../..\\x.png/../../y.png", L"y.png"},
                                                               {L"a.png.b/a.png", L"a.png"}};
    for (const auto& [path, name] : cases)
        EXPECT_EQ(ExtractBareFileName(path), name) << path;
    EXPECT_EQ(ExtractExtension(L"http://host.ru/layer.kmz?a=b.c"), L".kmz");
    EXPECT_EQ(ExtractExtension(L"http://host.ru/layer"), L"");
    EXPECT_EQ(ExtractExtension(L"/maps.old/a#1.KMZ"), L".KMZ");
}

TEST(CoordinatesText, ReadsEveryVertex) {
    const std::pair<const char*, const char*> cases[] = {{"37.1,55.1,0 37.2,55.2,0", "37.1,55.1,0 37.2,55.2,0"},
                                                         {"\n\t37.1,55.1\r\n\t37.2,55.2\n", "37.1,55.1,0 37.2,55.2,0"},
                                                         {"37.1, 55.1, 5\n37.2 , 55.2 , 6", "37.1,55.1,5 37.2,55.2,6"},
                                                         {"1,2,3 4,5,6\n7,8,9  10,11,12", "1,2,3 4,5,6 7,8,9 10,11,12"},
                                                         {"1,2, 3,4,\n5,6,", "1,2,0 3,4,0 5,6,0"},
                                                         {"1,2,3,4", "1,2,3"},
                                                         {"1,2,", "1,2,0"},
                                                         {" \n ", ""}};
    for (const auto& [text, written] : cases)
        EXPECT_EQ(CoordinatesToText(TextToCoordinates(text)), written) << text;
}

} // namespace
} // namespace LumoLayer
