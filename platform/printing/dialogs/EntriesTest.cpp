#include "platform/printing/dialogs/Entries.h"

#include <gtest/gtest.h>

using namespace Platform;

namespace {

TEST(PrintDialogEntries, PageRanges) {
    using Ranges = std::vector<PRINTPAGERANGE>;
    EXPECT_EQ(ParsePageRanges(L"1-3,5", 1, 5), (Ranges{{1, 3}, {5, 5}}));
    EXPECT_EQ(ParsePageRanges(L" 4 ; 2 - 2,4", 1, 5), (Ranges{{4, 4}, {2, 2}, {4, 4}}));

    for (const wchar_t* bad :
         {L"", L"0", L"6", L"3-1", L"1-6", L"1,", L"-2", L"2-", L"1-2-3", L"1 2", L"два", L"4294967297"})
        EXPECT_EQ(ParsePageRanges(bad, 1, 5), std::nullopt) << bad;
}

TEST(PrintDialogEntries, Millimetres) {
    for (const auto& [hundredths, text] : {std::pair{0, L"0"}, {1270, L"12,7"}, {1905, L"19,05"}, {3000, L"30"}}) {
        EXPECT_EQ(FormatMillimetres(hundredths), text);
        EXPECT_EQ(ParseMillimetres(text), hundredths);
    }
    EXPECT_EQ(ParseMillimetres(L" 25.4 "), 2540);

    for (const wchar_t* bad : {L"", L"-1", L"1,234", L"1,2,", L"1, 2", L"1e3", L"1000"})
        EXPECT_EQ(ParseMillimetres(bad), std::nullopt) << bad;
}

} // namespace
