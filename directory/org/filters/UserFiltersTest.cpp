#include "directory/org/filters/UserFilters.h"

#include "data/writer/dump_reader.h"
#include "directory/org/filters/FilterHtml.h"
#include "directory/org/map/CurrentState.h"
#include "directory/org/testing/OrgFixture.h"
#include "platform/sync/WallClock.h"
#include "ui/html/archive/ZipArchive.h"
#include "ui/html/archive/ZipArchivePathAdapter.h"

using namespace testing;
using namespace UserFilters;

namespace {

enum Weekday { Monday, Tuesday, Sunday = 6 };

void SetLocalTime(Weekday day, int hour, int minute, int second = 0) {
    std::tm local{};
    local.tm_year = 2012 - 1900;
    local.tm_mday = 16 + day;
    local.tm_hour = hour;
    local.tm_min = minute;
    local.tm_sec = second;
    local.tm_isdst = -1;
    SetWallClock(std::chrono::system_clock::from_time_t(std::mktime(&local)));
}

/// Open on one day only, in intervals such as "09:00-13:00".
std::shared_ptr<const WorkTimeWeek> Week(const std::wstring& day, const std::vector<std::wstring>& intervals) {
    std::wstring xml = L"<s><day label='" + day + L"'>";
    for (const std::wstring& interval : intervals)
        xml += L"<working_hours from='" + interval.substr(0, 5) + L"' to='" + interval.substr(6) + L"'/>";
    return WorkTimeWeek::Parse(xml + L"</day></s>");
}

FilterList Collected(const std::vector<Branch>& branches) {
    FilterList filters = MakeDefaultFilterList([](const std::wstring& code) { return code + L" & Co"; });
    CollectCard(filters, branches);
    return filters;
}

TEST(UserFiltersTest, OpenNowKnowsLunchMidnightAndTheNightBefore) {
    const TestDrive drive;
    const auto office = Week(L"Mon", {L"09:00-13:00", L"14:00-18:00"});
    const auto untilMidnight = Week(L"Mon", {L"12:00-24:00"});
    const auto club = Week(L"Sun", {L"20:00-02:00"});
    const struct {
        const WorkTimeWeek& week;
        Weekday day;
        int hour, minute, second;
        bool open;
    } cases[] = {
        {*office, Monday, 8, 59, 59, false},
        {*office, Monday, 9, 0, 0, true},
        {*office, Monday, 13, 30, 0, false},
        {*office, Monday, 18, 0, 0, true},
        {*office, Monday, 18, 0, 1, false},
        {*office, Tuesday, 10, 0, 0, false},
        {*untilMidnight, Monday, 23, 59, 59, true},
        {*untilMidnight, Tuesday, 0, 0, 0, false},
        {*club, Sunday, 1, 0, 0, false},
        {*club, Sunday, 23, 59, 59, true},
        {*club, Monday, 1, 0, 0, true},
        {*club, Monday, 2, 0, 0, true},
        {*club, Monday, 2, 0, 1, false},
        {*club, Monday, 21, 0, 0, false},
    };
    for (const auto& [week, day, hour, minute, second, open] : cases) {
        SetLocalTime(day, hour, minute, second);
        EXPECT_EQ(IsOpenNow(week), open) << day << ' ' << hour << ':' << minute << ':' << second;
    }
}

TEST(UserFiltersTest, StatesOfOneFilterAreAlternativesAndFiltersCombine) {
    const TestDrive drive;
    SetLocalTime(Monday, 10, 0);
    const std::vector<Branch> branches = {
        {{L"cash"}, Week(L"Mon", {L"09:00-18:00"}), false, false},
        {{L"cash", L"card"}, Week(L"Mon", {L"00:00-24:00"}), true, false},
        {{L"bill"}, nullptr, false, true},
        {{}, Week(L"Mon", {L"12:00-18:00"}), false, false},
    };
    const struct {
        std::vector<std::pair<const wchar_t*, const wchar_t*>> checked;
        std::vector<bool> passes;
    } cases[] = {
        {{{L"payment", L"unknown"}}, {true, true, true, true}},
        {{{L"payment", L"card"}, {L"payment", L"bill"}}, {false, true, true, false}},
        {{{L"work_time", L"work_full_time"}}, {false, true, false, false}},
        {{{L"work_time", L"work_now"}, {L"work_time", L"work_full_time"}}, {true, true, false, false}},
        {{{L"payment", L"cash"}, {L"contacts", L"www_exists"}}, {false, true, false, false}},
        {{{L"specoffers", L"specoffers_exist"}}, {false, false, true, false}},
    };
    for (const auto& [checked, expected] : cases) {
        FilterList filters = Collected(branches);
        for (const auto& [filter, state] : checked)
            FindFilter(filters, filter)->SetChecked(state, true);

        std::vector<bool> passes;
        for (const Branch& branch : branches)
            passes.push_back(AllPass(filters, branch, {}));
        EXPECT_EQ(passes, expected) << WideToAnsi(checked.back().second);
    }
}

TEST(UserFiltersTest, AnAlwaysShownBranchLendsItsSiteButKeepsNoCard) {
    const VeskData::fil_list_item listed[] = {{.fil = 1, .always_shown = true, .only_always_shown = true}, {.fil = 2}};
    OrgSearchResult result;
    FoundOrg& card = result.Add({.fils = listed});
    const std::vector<Branch> branches = {{{L"card"}, nullptr, true, false}, {}};
    FilterList filters = Collected(branches);

    FindFilter(filters, L"contacts")->SetChecked(L"www_exists", true);
    EXPECT_TRUE(CheckCard(filters, branches, card));
    EXPECT_TRUE(card.IsListed(0) && card.IsHit(1));

    FindFilter(filters, L"payment")->SetChecked(L"card", true);
    EXPECT_FALSE(CheckCard(filters, branches, card));
}

TEST(UserFiltersTest, TheBlockOffersOnlyWhatTheBranchesHave) {
    const auto folder = HtmlUi::GetResourceArchive().GetAdapter(kTemplateFolder);
    const auto block = [&](const FilterList& filters) {
        return WideToAnsi(MakeHtmlValues(*folder, filters, true, true, 0));
    };

    EXPECT_FALSE(HasAnyStates(Collected({{}})));
    EXPECT_THAT(block(Collected({{}})), Not(HasSubstr("ApplyLink")));
    EXPECT_THAT(block(Collected({{{L"cash"}, nullptr, false, true}})),
                AllOf(ContainsRegex("Способы оплаты.*vesk_filter:payment:cash.*cash &amp; Co.*Скидки.*купон Velm"),
                      Not(HasSubstr("Работает")), Not(HasSubstr("Контакты"))));
}

using FilteredListTest = OrgFixture;

constexpr std::uint32_t kOfficeBlock = 190;

TEST_F(FilteredListTest, CardsCountAndMarksFollowTheSchedulesOfTheWholeResult) {
    const auto branches = VeskData::read_dumped_table(Testing::SampleTownDump(), "fil");
    const auto schedules = VeskData::read_dumped_table(Testing::SampleTownDump(), "wrk_time");
    std::vector<std::shared_ptr<WorkTimeWeek>> weeks(1);
    for (std::uint32_t row = 1; row <= schedules.row_count(); ++row)
        weeks.push_back(WorkTimeWeek::Parse(schedules.text(row, "schedule")));

    Find({{L"vesk_org_advertisers", false}});
    const Rows all = Listed();
    const auto block = Cells().at(0);
    const auto marked = [&] { return Directory()->GetCurrentState().GetOrganisations(kOfficeBlock); };
    const auto inOfficeBlock = marked();

    for (const auto& [day, hour] : {std::pair(Tuesday, 13), std::pair(Sunday, 12), std::pair(Tuesday, 1)}) {
        SetLocalTime(day, hour, 30);
        std::set<std::uint32_t> open;
        std::set<const FoundOrg*> openThere;
        for (std::uint32_t row = 1; row <= branches.row_count(); ++row) {
            const auto& week = weeks.at(branches.number(row, "wrk_time"));
            if (!week || !IsOpenNow(*week))
                continue;
            open.insert(branches.number(row, "org"));
            for (const FoundOrg* org : inOfficeBlock) {
                const auto isThere = [&](const auto& item) { return item.fil == row && item.map_oid == kOfficeBlock; };
                if (std::ranges::any_of(org->record.fils, isThere))
                    openThere.insert(org);
            }
        }

        Follow(block, L"vesk_filter:work_time:work_now");
        Follow(block, L"ApplyLink");
        EXPECT_THAT(Listed(), UnorderedElementsAreArray(open));
        EXPECT_EQ(ActivePage().GetCount(), std::ssize(open));
        EXPECT_THAT(marked(), UnorderedElementsAreArray(openThere));

        Follow(block, L"ClearLink");
        EXPECT_EQ(Listed(), all);
    }
}

} // namespace
