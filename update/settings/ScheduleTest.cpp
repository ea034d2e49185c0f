#include "update/settings/Schedule.h"

#include "core/text/Conversion.h"
#include "platform/sync/Clock.h"
#include "platform/sync/WallClock.h"
#include "testing/FreshProcess.h"
#include "testing/TestFiles.h"
#include "update/settings/UpdateRoot.h"
#include "update/settings/UpdateSettings.h"
#include "update/settings/testing/SettingsFixture.h"

using namespace UpdateUtil;
using namespace UpdateUtil::RegistryHelper;
using namespace std::chrono;
using UpdateServerLib::V3::PackageParsedName;

namespace {

class ScheduleTest : public SettingsFixture {
protected:
    ScheduleTest() { std::filesystem::remove(WideToAnsi(GetInfolistPath())); }

    static void SetLocalClock(LocalTime time) {
        SetWallClock(WallTime(time.time_since_epoch()));
        SetWallClock(GetWallClock() + (time - GetLocalNow()));
    }

    static void WriteListAged(seconds age) {
        const std::string path = WideToAnsi(GetInfolistPath());
        std::ofstream(path).close();
        std::filesystem::last_write_time(path, file_clock::from_sys(GetWallClock() - age));
    }

    const VirtualClock m_clock;
};

LocalTime At(year_month_day date, minutes time = 10h) {
    return local_days(date) + time;
}

TEST_F(ScheduleTest, AnUpdateIsDueByThePeriod) {
    using enum UpdatePeriod;
    const struct {
        UpdatePeriod period;
        LocalTime last, now;
        bool due;
    } cases[] = {
        {Daily, At(2012y / 1 / 9), At(2012y / 1 / 10, 9h + 59min), false},
        {Daily, At(2012y / 1 / 9), At(2012y / 1 / 10), true},
        {Weekly, At(2012y / 1 / 9), At(2012y / 1 / 16, 9h + 59min), false},
        {Weekly, At(2012y / 1 / 9), At(2012y / 1 / 16), true},
        {Weekly, At(2012y / 1 / 9, 10h + 1min), At(2012y / 1 / 9), true},
        {Monthly, At(2012y / 1 / 28), At(2012y / 2 / 4), false},
        {Monthly, At(2012y / 1 / 28), At(2012y / 2 / 5), true},
        {Monthly, At(2012y / 1 / 28), At(2013y / 1 / 20), true},
        {Monthly, At(2012y / 3 / 2), At(2012y / 3 / 30), false},
    };
    EXPECT_TRUE(IsUpdateDue());
    for (const auto& entry : cases) {
        SetUpdatePeriod(entry.period);
        SetLastUpdateTime(entry.last);
        SetLocalClock(entry.now);
        EXPECT_EQ(IsUpdateDue(), entry.due) << "case " << &entry - cases;
    }
}

TEST_F(ScheduleTest, WhatWasStoppedRestsForTwelveHoursAlsoWhenTheClockIsSetBack) {
    const PackageParsedName city("City-1.2");
    EXPECT_FALSE(IsResting(GetStopTime(city)));
    SetStopTime(city, At(2012y / 1 / 9));
    const std::pair<LocalTime, bool> moments[] = {
        {At(2012y / 1 / 9), true}, {At(2012y / 1 / 9, 21h + 59min), true}, {At(2012y / 1 / 9, 22h), false},
        {At(2012y / 1 / 5), true}, {At(2012y / 1 / 5, 21h + 59min), true}, {At(2012y / 1 / 5, 22h), false}};
    for (const auto& [now, isResting] : moments) {
        SetLocalClock(now);
        EXPECT_EQ(IsResting(GetStopTime(PackageParsedName("City-1.3"))), isResting) << now.time_since_epoch().count();
    }
    SetLocalClock(At(2012y / 1 / 9));
    SetStopTime(city, std::nullopt);
    EXPECT_FALSE(IsResting(GetStopTime(city)));
}

TEST_F(ScheduleTest, AfterAMissedNoticeTheNextIsDueOnAnotherDay) {
    EXPECT_TRUE(IsNoticeDue(GetMissedNoticeTime()));
    SetLocalClock(At(2012y / 1 / 9));
    SetMissedNoticeTimeNow();
    SetLocalClock(At(2012y / 1 / 9, 23h + 59min));
    EXPECT_FALSE(IsNoticeDue(GetMissedNoticeTime()));
    SetLocalClock(At(2012y / 1 / 10, 0h));
    EXPECT_TRUE(IsNoticeDue(GetMissedNoticeTime()));
}

TEST_F(ScheduleTest, StatisticsAreDueEachWeekWhateverThePeriod) {
    SetLocalClock(At(2012y / 1 / 9));
    SetUpdatePeriod(UpdatePeriod::Daily);
    EXPECT_TRUE(IsStatDispatchDue());
    SetLastStatDispatchTimeNow();

    SetLocalClock(At(2012y / 1 / 15));
    EXPECT_FALSE(IsStatDispatchDue());
    SetLocalClock(At(2012y / 1 / 16));
    EXPECT_TRUE(IsStatDispatchDue());
}

TEST_F(ScheduleTest, ThePeriodCountsForTheCheckOnlyWithAutomaticInstallation) {
    SetLocalClock(At(2012y / 1 / 20));
    SetUpdatePeriod(UpdatePeriod::Daily);
    EXPECT_TRUE(IsUpdateCheckDue());
    WriteListAged(days(6));
    EXPECT_FALSE(IsUpdateCheckDue());
    WriteListAged(days(7));
    EXPECT_TRUE(IsUpdateCheckDue());

    SetAutoCheck(false);
    EXPECT_TRUE(IsServerCheckDue());
    EXPECT_FALSE(IsUpdateCheckDue());

    SetAutoInstall(true);
    WriteListAged(1h);
    EXPECT_TRUE(IsUpdateCheckDue()) << "nothing has ever been installed";
    SetLastUpdateTimeNow();
    EXPECT_FALSE(IsUpdateCheckDue());
    WriteListAged(days(1));
    EXPECT_TRUE(IsUpdateCheckDue());
}

TEST(LocalTimeTest, ClockAndFilesAreInTheMachinesZone) {
    Testing::InFreshProcess([] {
        setenv("TZ", "EAST-7", 1);
        tzset();
        const VirtualClock clock;
        SetWallClock(sys_days(2012y / 1 / 31) + 20h + 500ms);
        const auto file = Testing::WriteScratchFile("dated", "");
        std::filesystem::last_write_time(file, file_clock::from_sys(GetWallClock()));

        EXPECT_EQ(GetLocalNow(), At(2012y / 2 / 1, 3h));
        EXPECT_EQ(GetFileModificationTime(AnsiToWide(file.native())), At(2012y / 2 / 1, 3h));
    });
}

} // namespace
