#include "data/tables/organisations/WorkTimeWeek.h"

#include "data/testing/TestCity.h"

#include <gtest/gtest.h>

namespace {

using Interval = WorkTimeDay::WorkTimeInterval;

TEST(WorkTimeWeek, DaysHaveWorkingHoursAndTheirFirstBreak) {
    const auto week = WorkTimeWeek::Parse(LR"(<week>
        <day label="Sun"><working_hours from="1:00" to="2:00"/></day>
        <day label="Mon">
            <working_hours from="19:00" to="20:30"/><more from="09:05" to="13:00"/><more from="14:00" to="18:00"/>
        </day>
        <day label="Tue"><working_hours from="0:00" to="24:00"/></day>
        <day label="Wed"><working_hours from="0:00" to="23:59"/></day>
        <other label="Sun"/></week>)");
    EXPECT_EQ(week->Day(0).work, (Interval{9, 5, 20, 30}));
    EXPECT_EQ(week->Day(0).workBreak, (Interval{13, 0, 14, 0}));
    EXPECT_FALSE(week->Day(3).work || week->Day(6).work);
    EXPECT_TRUE(week->HasBreak() && week->IsRoundTheClock(1));
    EXPECT_FALSE(week->IsRoundTheClock(2) || week->IsAlwaysRoundTheClock());
}

TEST(WorkTimeWeek, BadTextsGiveNothingOrAnError) {
    EXPECT_EQ(WorkTimeWeek::Parse(L"<week><day></week>"), nullptr);
    EXPECT_EQ(WorkTimeWeek::Parse(L""), nullptr);
    std::wstring bottomless;
    while (bottomless.size() < 300'000)
        bottomless += L"<a>";
    EXPECT_EQ(WorkTimeWeek::Parse(bottomless), nullptr);
    const std::pair<std::wstring, std::string> cases[] = {
        {L"<day/>", "Schedule: no day label"},
        {L"<day label='mon'/>", "Schedule: invalid day code"},
        {L"<day label='Mon'><working_hours from='9.00' to='10:00'/></day>", "Invalid work time format"},
        {L"<day label='Mon'><working_hours from='9:00'/></day>", "Invalid work time format"}};
    for (const auto& test : cases)
        EXPECT_EQ(VeskData::ErrorOf([&] { WorkTimeWeek::Parse(L"<w>" + test.first + L"</w>"); }), test.second);
}

} // namespace
