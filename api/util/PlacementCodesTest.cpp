#include "api/util/PlacementCodes.h"

#include "core/Exceptions.h"
#include "core/text/Conversion.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

#include <fstream>
#include <regex>

using namespace VeskUtil;

constexpr const wchar_t* kDescription =
    L" <control_pos><size/><position column_id='100Search' row_id='300Finish' order_in_row='1'/></control_pos>";

TEST(PlacementCodes, SortPartByPart) {
    const std::wstring_view ascending[] = {
        {},
        L"xyz",
        L"0100x:1",
        L"0900search:9999",
        L"1000dir:9",
        L"1000directories:03",
        L"1000directories:0300",
        L"1000directories:0400",
        L"100Search:200Start:100",
        L"100Search:200Start:200",
        kDescription,
        L"100Search:300Finish:2",
    };
    for (const auto& a : ascending)
        for (const auto& b : ascending)
            EXPECT_EQ(ComparePlacementCodes(a, b), &a < &b) << &a - ascending << " and " << &b - ascending;

    EXPECT_THROW(ComparePlacementCodes(L"<control_pos/>", L"a:1"), Tesvil::exception);
}

TEST(PlacementCodes, ThePageForPluginWritersHasThemInOrder) {
    std::ifstream page(Testing::SourcePath("plugins/README.md"));
    std::vector<std::wstring> codes;
    for (std::string line; std::getline(page, line);)
        if (std::smatch parts; std::regex_match(line, parts, std::regex("    (\\d{4}\\w+:\\d+) .*")))
            codes.push_back(AnsiToWide(parts.str(1)));
    ASSERT_GE(codes.size(), 2U);
    EXPECT_EQ(std::ranges::adjacent_find(codes, std::not_fn(ComparePlacementCodes)), codes.end());
}

TEST(PlacementCodes, ThoseWithoutAGroupAreEqual) {
    for (const wchar_t* code : {L"", L"abc", L":1"}) {
        EXPECT_FALSE(PlacementCodeLess(code, L"xyz") || PlacementCodeLess(L"xyz", code));
        EXPECT_EQ(PlacementCodeGroup(code), L"");
    }
    EXPECT_EQ(PlacementCodeGroup(L"1000directories:0300:1"), L"1000directories");
    EXPECT_EQ(PlacementCodeGroup(kDescription), L"100Search");
}
