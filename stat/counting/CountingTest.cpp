#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "data/file/vesk_data_file.h"
#include "platform/sync/WallClock.h"
#include "platform/windows/TestDrive.h"
#include "stat/counting/BaseStatCollector.h"
#include "stat/counting/RecordAdders.h"
#include "stat/counting/StatCollectorCOMObject.h"
#include "stat/counting/StatCollectorFactory.h"
#include "stat/counting/UiElementsCounter.h"
#include "stat/files/testing/StatisticsFolder.h"

using namespace ExtStat;
using namespace testing;
using Testing::ReadStatistics;

namespace {

constexpr DWORD kMinute = 60'000;

class Counting : public Test {
protected:
    Counting() {
        Testing::ClearStatistics();
        view->OpenView();
    }

    /// Moves the clock without the frame's timers and paints.
    void Idle(DWORD milliseconds) {
        Sleep(milliseconds);
        view->GetMessageLoopImitation().OnIdle();
    }

    void PressKeys(int count, DWORD interval) {
        for (MSG key{}; count-- > 0;) {
            Idle(interval);
            PostThreadMessageW(GetCurrentThreadId(), WM_KEYDOWN, 0, 0);
            PeekMessageW(&key, nullptr, WM_KEYDOWN, WM_KEYDOWN, PM_REMOVE);
        }
    }

    TestDrive drive;
    std::optional<BaseViewThreadContext> view{std::in_place, AnsiToWide(Testing::SampleTownPath().native())};
};

TEST_F(Counting, EachAdderWritesItsFormat) {
    const std::string city =
        " city=" + WideToAnsi(view->GetCity().GetDataFile().get_header().stat) + " issue=01.12.2011 ";
    const std::string firm = std::to_string(view->GetCity().GetQueryCache().org_uid_query()->pk(7));
    const std::string rubric = std::to_string(view->GetCity().GetQueryCache().rub3_uid_query()->pk(3));
    SetWallClock(std::chrono::sys_days(std::chrono::year(2012) / 1 / 17) + std::chrono::seconds(3723));

    for (const OrgAction action : {OrgAction::Shown, OrgAction::Shown, OrgAction::Opened})
        AddOrgViewRecord(*view, action, 7, 3, 1);
    AddExclusiveRecord(*view, 7, 4);
    AddPrintRecord(*view, true);
    AddRubricRecord(*view, 1, 3);
    AddSearchRecord(*view, 0, std::nullopt);
    AddSearchRouteRecord(RouteSearchStat(*view), RouteKind::PublicTransport);
    AddDownloadBeginRecord(view->GetStatCollectorFactory(), "пакет");
    view->GetUiElementsCounter().Count(L"Vesk.SearchTab");
    view.reset();

    EXPECT_THAT(ReadStatistics(),
                UnorderedElementsAre("XStatOrgs" + city + "rub_id=" + rubric + " firm_id=" + firm +
                                         " search_type=1 view_count=2 open_count=1",
                                     "XStatExclusive" + city + "org_id=" + firm + " exclusive_type=4 use_count=1",
                                     "XStatPrint" + city + "print_type=1 use_count=1",
                                     "XStatRubs" + city + "rub_id=" + rubric + " search_type=1 use_count=1",
                                     "XStatSpecialOffers" + city + "search_type=0 rub_id=0 search_count=1",
                                     "XStatSearchRoute" + city + "transport_type=1 search_result_show_count=1",
                                     "XStatDownloadBegin full_pkg_name=пакет download_begin_time=17.01.2012 1:02:03",
                                     "XStatUICounters" + city + "ui_elem_id=Vesk.SearchTab use_count=1"));
}

TEST_F(Counting, ActiveMinutesLeaveOutPausesAndAreWrittenEveryHour) {
    view->GetStatCollector().Start(view->GetMessageLoopImitation());
    AddPrintRecord(*view, false);
    PressKeys(60, 10'000);
    PressKeys(1, 5 * kMinute);
    PressKeys(12, 10'000);
    EXPECT_THAT(ReadStatistics(), IsEmpty());

    Idle(44 * kMinute);
    EXPECT_THAT(ReadStatistics(), ElementsAre(HasSubstr("run_count=1 activity=12"), StartsWith("XStatPrint")));

    // After packing has taken the file, the next one must be whole by itself.
    Testing::ClearStatistics();
    PressKeys(4, 10'000);
    view.reset();
    EXPECT_THAT(ReadStatistics(), ElementsAre(HasSubstr("issue_date=2011.12.1 run_count=0 activity=1")));
}

TEST(HourlyFlush, WakesALoopThatHasNoBannersAndNoInput) {
    TestDrive drive;
    VeskMessageLoopImitation loop;
    const StatCollectorFactory factory(loop);
    const auto wakesAfter = [](DWORD milliseconds) {
        Sleep(milliseconds);
        MSG message{};
        return PeekMessageW(&message, nullptr, WM_TIMER, WM_TIMER, PM_REMOVE);
    };
    EXPECT_FALSE(wakesAfter(60 * kMinute));
    EXPECT_TRUE(wakesAfter(1));
}

TEST_F(Counting, ACityWithoutAStatisticsCodeIsNotCounted) {
    auto& header = const_cast<VeskData::data_file_header&>(view->GetCity().GetDataFile().get_header());
    for (const wchar_t* code : {L"", L"0", L"12a", L"4294967296"}) {
        header.stat = code;
        AddPrintRecord(*view, true);
        UiElementsCounterEx(*view).Count(L"Vesk.Command");
    }
    view.reset();
    EXPECT_THAT(ReadStatistics(), IsEmpty());
}

TEST_F(Counting, APlugInsRecordsMergeByTheirFunctionsOverFlushes) {
    using VeskHStat::IFieldSet, VeskHStat::IStatCollector, VeskHStat::IStatTable;
    const auto collector = GetCOMObject(view->GetStatCollectorFactory().PrepareCollector(
        "Plug.in", L"<data_structure><table_id><field type='string' tag='name'>A &amp; B</field></table_id>"
                   L"<record_id><field type='datetime' tag='at'/></record_id><record_content>"
                   L"<field type='uint' tag='sum' agg='sum'/><field type='int' tag='least' agg='min'/>"
                   L"<field type='date' tag='last' agg='max'/><field type='time' tag='first' agg='min'/>"
                   L"</record_content></data_structure>"));
    const auto key = Ask(collector, &IStatCollector::NewTableKey);
    Tell(key, &IFieldSet::SetValue, L"name", L"ключ");
    const auto table = Ask(collector, &IStatCollector::GetTable, key);
    EXPECT_EQ(Ask(collector, &IStatCollector::GetTable, key), table);
    Tell(key, &IFieldSet::SetValue, L"name", L"другой");

    const auto record = Ask(table, &IStatTable::NewRecord);
    const auto setDate = [&](const wchar_t* tag, DATE date) {
        record->SetValue(Bstr(tag).Get(), {.vt = VT_DATE, .date = date});
    };
    for (const int number : {2, -1, 3}) {
        setDate(L"at", 40179.3 + number * 1e-7);
        Tell(record, &IFieldSet::SetValue, L"sum", 10);
        Tell(record, &IFieldSet::SetValue, L"least", number);
        setDate(L"last", 40179.9 + number);
        setDate(L"first", 0.5 + number / 24.0);
        Tell(table, &IStatTable::AddRecord, record);
        Tell(table, &IStatTable::Flush);
    }
    EXPECT_THAT(ReadStatistics(), ElementsAre("Plug.in name=ключ at=01.01.2010 7:12:00 sum=30 least=-1 last=04.01.2010 "
                                              "first=30.12.1899 11:00:00"));

    ComPtr<IStatTable> refused;
    EXPECT_EQ(collector->GetTable(record.Get(), refused.Receive()), E_FAIL);
    EXPECT_EQ(table->AddRecord(key.Get()), E_FAIL);
    EXPECT_EQ(table->AddRecord(nullptr), E_FAIL);
    EXPECT_EQ(record->SetValue(Bstr(L"sum").Get(), Variant(L"много")), E_FAIL);
    EXPECT_ANY_THROW(view->GetStatCollectorFactory().PrepareCollector("Format1", L"<data_structure/>"));
}

} // namespace
