#include "map/engine/device/JQRaster.h"
#include "map/engine/device/RasterIconTable.h"
#include "map/ui/markers/RasterMarkerList.h"
#include "map/ui/testing/MapWindowFixture.h"

TEST(RasterMarkerList, TakesWholeEntriesOrNothing) {
    const RasterMarkerEntry first{0, L"a.png", L"b.png"};
    const std::pair<std::wstring, std::vector<RasterMarkerEntry>> cases[] = {
        {LR"((0,"a.png","b.png"))", {first}},
        {L"/* x */ ( 0 , // y\n \"a.png\" , \"b.png\" )\r\n(002645, \"я\", \"\")", {first, {2645, L"я", L""}}},
        {LR"((4294967295, " a//b", "/*c*/"))", {{4294967295, L" a//b", L"/*c*/"}}},
        {LR"((0, "a.png", "b.png") word (1, "c", "d"))", {first}},
        {L"/* only a comment */", {}},
        {L"", {}},
        {LR"((0, "a.png", "b.png") (1, "c"))", {}},
        {LR"((0 "a.png", "b.png"))", {}},
        {LR"((-1, "a.png", "b.png"))", {}},
        {LR"((4294967296, "a.png", "b.png"))", {}},
        {LR"((0, "a.png", "b.png))", {}},
    };
    for (const auto& [text, entries] : cases)
        EXPECT_EQ(RasterMarkerList::Parse(text).entries, entries) << WideToAnsi(text);
}

using RasterMarkers = MapWindowFixture;

TEST_F(RasterMarkers, EachKindOfSightShrinksAt2645AndHasASelectedLook) {
    const jqMap::RasterIconTable& icons = Map().GetProject().GetRasterIcons();
    for (const char* name : {"ArchMemorial", "Fountain", "Memorial", "NatureMemorial", "Sight"}) {
        for (const auto& [scale, side] : {std::pair(2644, 18), std::pair(2645, 12)}) {
            const auto normal = icons.Lookup(name, scale, false), selected = icons.Lookup(name, scale, true);
            ASSERT_TRUE(normal && selected) << name;
            EXPECT_EQ(normal->GetWidth(), side) << name;
            EXPECT_EQ(selected->GetWidth(), side) << name;
            EXPECT_FALSE(std::ranges::equal(std::span(normal->GetData(), normal->GetDataSize()),
                                            std::span(selected->GetData(), selected->GetDataSize())));
        }
    }
}
