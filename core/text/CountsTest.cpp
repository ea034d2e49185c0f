#include "core/text/Counts.h"

#include "core/text/Dates.h"
#include "testing/ErrorOf.h"

#include <boost/date_time/gregorian/greg_date.hpp>
#include <gtest/gtest.h>

TEST(Counts, WordFormsFrom0To121) {
    const std::set<int> ones = {1, 21, 31, 41, 51, 61, 71, 81, 91, 101, 121};
    const std::set<int> fews = {2,  3,  4,  22, 23, 24, 32, 33, 34, 42, 43, 44, 52,  53,  54,
                                62, 63, 64, 72, 73, 74, 82, 83, 84, 92, 93, 94, 102, 103, 104};
    for (int n = 0; n <= 121; ++n) {
        const auto form = [&](auto one, auto few, auto many) {
            return std::to_wstring(n) + (ones.contains(n) ? one : fews.contains(n) ? few : many);
        };
        EXPECT_EQ(PackageCountText(n), form(L" пакет", L" пакета", L" пакетов"));
        EXPECT_EQ(WalkCountText(n, false), form(L" переход", L" перехода", L" переходов"));
        EXPECT_EQ(SecondCountText(n, false), form(L" секунду", L" секунды", L" секунд"));
        EXPECT_EQ(TransferCountText(n, true), form(L"&nbsp;пересадка", L"&nbsp;пересадки", L"&nbsp;пересадок"));
        EXPECT_EQ(SelectedWord(n), ones.contains(n) ? L"выбран" : L"выбрано");
    }
    EXPECT_EQ(SecondCountText(-1, false), L"-1 секунд");
}

TEST(Counts, FloorsSizesAndLabels) {
    EXPECT_EQ(FloorRangeText(9, 3, false), L"3 этажа");
    EXPECT_EQ(FloorRangeText(1, 21, false), L"от 1 до 21 этажа");
    EXPECT_EQ(FloorRangeText(1, 2, true), L"от&nbsp;1 до&nbsp;2&nbsp;этажей");
    const std::pair<std::uint64_t, std::wstring> sizes[] = {{0, L"0 Б"},
                                                            {999, L"999 Б"},
                                                            {1000, L"1.0 КБ"},
                                                            {1023948, L"999.9 КБ"},
                                                            {1023999, L"1000.0 КБ"},
                                                            {1024000, L"1.0 МБ"},
                                                            {1048575999, L"1000.0 МБ"},
                                                            {1048576000, L"1.0 ГБ"},
                                                            {3000000000, L"2.8 ГБ"},
                                                            {30000000000, L"27.9 ГБ"},
                                                            {3000000000000000, L"2728.5 ТБ"}};
    for (const auto& [bytes, text] : sizes)
        EXPECT_EQ(FileSizeText(bytes), text);
    const std::pair<unsigned, std::wstring> labels[] = {{0, L"A"},   {25, L"Z"},   {26, L"AA"},
                                                        {52, L"BA"}, {675, L"YZ"}, {676, L""}};
    for (const auto& [index, text] : labels)
        EXPECT_EQ(ColumnLabel(index), text);
}

TEST(Dates, AreWrittenInRussian) {
    using boost::gregorian::date;
    EXPECT_EQ(FormatVariantDate(39818.75, false), L"5 января 2009");
    EXPECT_EQ(FormatVariantDate(39818, true), L"январь 2009");
    EXPECT_EQ(FormatDateRu(date(2009, 5, 5), false), L"05 мая 2009");
    EXPECT_EQ(FormatDateRu(date(2009, 12, 31), true), L"декабрь 2009");
    EXPECT_EQ(FormatDateRu(date(), false), L"");
    EXPECT_EQ(WeekdayShortName(6), L"Вс");
    EXPECT_EQ(Testing::ErrorOf([] { WeekdayShortName(7); }), "Invalid day index");
}

TEST(Dates, OnlyWellFormedTextsAreRead) {
    EXPECT_EQ(MonthYearText(true, L"31.02.2008", L"-"), L"февраль 2008");
    EXPECT_EQ(MonthYearText(false, L"01.02.2008", L"-"), L"-");
    for (const wchar_t* text :
         {L"01.02.2007", L"1.02.2010", L"32.01.2010", L"00.01.2010", L"01.13.2010", L"01-02-2010", L"01.xx.2010"})
        EXPECT_EQ(MonthYearText(true, text, L"-"), text);
}
