#include "routing/car/network/SpaceTime.h"

#include "routing/car/testing/DrawnTown.h"
#include "testing/ErrorOf.h"

#include <gtest/gtest.h>

namespace VeskRouting {
namespace {

TEST(SpaceTime, IsActiveWithinItsWindows) {
    struct Case {
        const wchar_t* xml;
        std::vector<const char*> active;
        std::vector<const char*> inactive;
    };
    const Case cases[] = {
        {L"<SCHEDULE/>", {"2011-11-28 00:00"}, {}},
        {L"<RESTSCHEDULE/>", {}, {"2011-11-28 00:00"}},
        {LR"(<SCHEDULE><WEEKDAY Code="evn"/></SCHEDULE>)",
         {"2011-11-28 03:00", "2011-11-30 23:59"},
         {"2011-11-29 03:00"}},
        {LR"(<SCHEDULE><WEEKDAY Code="sun" Start="8" Finish="19:30"/><DAY Code="odd" Finish="2"/></SCHEDULE>)",
         {"2011-11-20 08:00", "2011-11-20 19:30", "2011-11-21 02:59"},
         {"2011-11-20 07:59", "2011-11-20 19:31", "2011-11-21 12:00"}},
        {LR"(<SCHEDULE><WEEKDAY Start="22:00" Finish="6:00"/></SCHEDULE>)",
         {},
         {"2011-11-28 23:00", "2011-11-28 03:00"}},
        {LR"(<SCHEDULE StartMonth="3" StartDay="10" FinishDay="x"/>)",
         {"2011-03-10 00:00", "2011-04-01 00:00", "2030-12-31 23:59"},
         {"2011-03-09 23:59", "2012-02-15 12:00"}},
        {LR"(<SCHEDULE StartYear="10" StartMonth="6" FinishYear="2011" FinishMonth="2" FinishDay="3"/>)",
         {"2010-06-01 00:00", "2011-01-31 00:00", "2011-02-03 23:59"},
         {"2009-07-01 00:00", "2010-05-31 00:00", "2011-02-04 00:00", "2012-01-01 00:00"}},
        {LR"(<SCHEDULE FinishYear="1900"/>)", {"2011-11-28 12:00"}, {}},
        {LR"(<RESTSCHEDULE><SCHEDULE FinishMonth="1"/><!-- the end --><SCHEDULE/></RESTSCHEDULE>)",
         {"2011-01-28 12:00"},
         {"2011-11-28 12:00"}},
    };
    for (const Case& c : cases) {
        const SpaceTime table(ParseTimeTable(c.xml));
        for (const char* moment : c.active)
            EXPECT_TRUE(table.IsActive(LocalTime(moment))) << c.xml << ' ' << moment;
        for (const char* moment : c.inactive)
            EXPECT_FALSE(table.IsActive(LocalTime(moment))) << c.xml << ' ' << moment;
    }
}

TEST(SpaceTime, RefusesWhatItCannotRead) {
    std::wstring bottomless;
    while (bottomless.size() < 300'000)
        bottomless += L"<a>";
    for (const std::wstring& malformed : {std::wstring(L"<SCHEDULE"), bottomless})
        EXPECT_EQ(Testing::ErrorOf([&] { ParseTimeTable(malformed); }), "error parsing time xml");
    EXPECT_EQ(Testing::ErrorOf([] { ParseTimeTable(LR"(<SCHEDULE><WEEKDAY Code="Mon"/></SCHEDULE>)"); }),
              "unknown WEEKDAY code in time xml");
}

} // namespace
} // namespace VeskRouting
