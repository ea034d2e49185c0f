#include "api/rows/OrgRows.h"

#include "api/rows/cards/VeskContactList.h"
#include "api/rows/testing/RowTesting.h"
#include "api/util/values/Geometry.h"
#include "core/text/Escaping.h"
#include "data/tables/organisations/WorkTimeWeek.h"
#include "data/tables/organisations/org_list_item.h"

namespace {

using namespace RowTesting;
using namespace VeskCore;
using VeskData::ErrorOf;

using OrgRowsOfTown = TownFixture;
using OrgRowsOfSmallCity = SmallCityFixture;

TEST_F(OrgRowsOfTown, EveryOrganisationIsAsDumped) {
    const VeskData::table_content orgs = Dumped("org");
    auto branches = Grouped("fil", "org"), rubrics = Grouped("org_rub", "org", "rub");
    const auto table = Table(L"vesk_org").As<IStableTable>();
    ASSERT_EQ(Count(L"vesk_org"), orgs.row_count());

    for (std::uint32_t number = 1; number <= orgs.row_count(); ++number) {
        const Row org = Ask(table, &IStableTable::GetRecordByStableID, orgs.number(number, "id"));
        ASSERT_EQ(IndexOf(org), number);
        EXPECT_EQ(Text(org, L"name"), orgs.text(number, "name"));
        EXPECT_EQ(Value(org, L"stable_id").intVal, orgs.number(number, "id"));
        EXPECT_EQ(IndexesOf(List(org, L"fil_")), branches[number]);
        EXPECT_EQ(IndexesOf(List(org, L"rub_")), rubrics[number]);

        const auto inner = org.As<IVeskCOMDataRowOrgInternal>();
        EXPECT_EQ(inner->IsAdvertiser(), orgs.number(number, "ad_level") != 0);
        EXPECT_EQ(inner->GetAdComment().empty(), orgs.text(number, "ad_comment").empty());
        EXPECT_EQ(inner->GetBranchMicroComment(0), HtmlEscape(orgs.text(number, "ad_microcomment")));
    }
    EXPECT_EQ(table->GetRecordByStableID(-1, Row().Receive()), S_FALSE);
}

TEST_F(OrgRowsOfTown, EveryBranchIsAsDumped) {
    const VeskData::table_content branches = Dumped("fil"), addresses = Dumped("address_elem");
    const VeskData::table_content paymentTypes = Dumped("payment_type");
    auto addressesOf = DumpedIndex("fil_to_addrelem"), alwaysShown = DumpedIndex("org_to_alwaysshowfil");
    auto rubrics = Grouped("fil_rub", "fil", "rub"), payments = Grouped("fil_payment", "fil", "payment");
    auto contacts = Grouped("fil_contact", "fil");

    for (std::uint32_t number = 1; number <= branches.row_count(); ++number) {
        SCOPED_TRACE(number);
        const Row org = Record(L"vesk_org", branches.number(number, "org"));
        const auto branch = org.As<IVeskCOMDataRowOrgInternal>()->GetBranchByIndex(number);
        const Row row = branch.As<IDataRow>();
        EXPECT_EQ(Link(row, L"parent"), org);
        EXPECT_EQ(Text(row, L"addr_extinfo"), HtmlEscape(branches.text(number, "office")));
        EXPECT_EQ(IndexesOf(List(row, L"rub_")), rubrics[number]);
        EXPECT_EQ(branch->IsAlwaysShown(), std::ranges::count(alwaysShown[IndexOf(org)], number) != 0);
        EXPECT_EQ(branch->GetWorkTime() != nullptr, branches.number(number, "wrk_time") != 0);

        const Numbers listed = IndexesOf(List(row, L"addr_"));
        EXPECT_THAT(listed, testing::UnorderedElementsAreArray(addressesOf[number]));
        EXPECT_EQ(IndexOf(Link(row, L"addr_feature")), listed.empty() ? 0 : addresses.number(listed[0], "map_oid"));
        EXPECT_EQ(branch->GetAddressText().find(L"&nbsp;/ ") != std::wstring::npos, listed.size() > 1);

        std::vector<std::wstring> codes;
        for (const std::uint32_t type : payments[number])
            codes.push_back(paymentTypes.text(type, "code"));
        EXPECT_EQ(branch->GetPaymentTypes(), codes);

        std::size_t entries = 0;
        for (const VeskContactGroup& group : branch->GetContactList().GetGroups())
            entries += group.entries.size();
        EXPECT_EQ(entries, contacts[number].size());
    }
}

TEST_F(OrgRowsOfTown, TheShortCommentFollowsTheRubric) {
    const VeskData::table_content adverts = Dumped("org_adprop");
    for (std::uint32_t row = adverts.row_count(); row >= 1; --row) {
        const auto org = Record(L"vesk_org", adverts.number(row, "org")).As<IVeskCOMDataRowOrgInternal>();
        EXPECT_EQ(org->GetBranchMicroComment(adverts.number(row, "rub")),
                  HtmlEscape(adverts.text(row, "ad_microcomment")));
        EXPECT_EQ(org->GetBranchMicroComment(Count(L"vesk_rub3") + 1), L"");
    }
}

TEST_F(OrgRowsOfTown, TheTreeOfRubricsIsWalkedBothWays) {
    const VeskData::table_content groups = Dumped("rub2"), leaves = Dumped("rub3");
    auto groupsOf = Grouped("rub2", "rub1"), leavesOf = Grouped("rub3", "rub2");

    for (std::uint32_t number = 1; number <= leaves.row_count(); ++number) {
        const Row leaf = Record(L"vesk_rub3", number), group = Link(leaf, L"parent"), top = Link(group, L"parent");
        EXPECT_EQ(Text(leaf, L"name"), leaves.text(number, "name"));
        EXPECT_EQ(Text(group, L"name"), groups.text(leaves.number(number, "rub2"), "name"));
        EXPECT_EQ(IndexesOf(List(group, L"rub3_")), leavesOf[IndexOf(group)]);
        EXPECT_EQ(IndexesOf(List(top, L"rub2_")), groupsOf[groups.number(IndexOf(group), "rub1")]);
        EXPECT_THAT(List(top, L"rub2_"), testing::Contains(group));
    }
}

TEST_F(OrgRowsOfTown, AHintGivesTheBuildingOnlyToABranchThatHasNotSettledIt) {
    const auto branchesOf = Grouped("fil", "org");
    const auto& [number, rows] = *std::ranges::find_if(branchesOf, [](auto& org) { return org.second.size() >= 4; });
    VeskCOMTableOrg& table = context.GetCOMDatabase().GetOrgTable();
    const auto org = table.GetOrg(number);
    const auto settled = org->GetBranchAt(0)->GetAddrFeature();

    const VeskData::fil_list_item hints[] = {{.fil = rows[0], .map_oid = 5},
                                             {.fil = rows[1], .has_coords = true, .x = 11, .y = 22, .map_oid = 6},
                                             {.fil = rows[2], .map_oid = 0},
                                             {.fil = rows.back() + 1, .map_oid = 7}};
    VeskData::org_list_item record{.org = number, .name = L"", .adv = true, .fils = hints};
    record.ad_kind = record.ad_kind_article;
    EXPECT_EQ(table.GetOrgForRecord(record), org);

    EXPECT_TRUE(org->GetRecordFlag());
    EXPECT_EQ(org->GetAdKind(), 1U);
    EXPECT_EQ(org->GetBranchAt(0)->GetAddrFeature(), settled);
    const auto hinted = org->GetBranchAt(1)->GetAddrFeature();
    EXPECT_EQ(IndexOf(hinted.As<IDataRow>()), 6U);
    EXPECT_EQ(VeskUtil::ReadMapPoint(Ask(hinted, &IFeature::get_CenterPoint)).y, 22);
    EXPECT_EQ(TryValue(org->GetBranchAt(2).As<IDataRow>(), L"addr_feature"), S_FALSE);
    EXPECT_TRUE(org->GetBranchAt(3)->GetAddrFeature());
}

TEST_F(OrgRowsOfTown, NothingStaysAliveOnceItIsReleased) {
    // The table's own object stays.
    Table(L"vesk_org");
    const ULONG objects = Platform::ModuleLock::Count();
    {
        Row org = Record(L"vesk_org", 1);
        const Row branch = Link(org, L"fil_1");
        List(Link(Link(Link(org, L"rub_1"), L"parent"), L"parent"), L"rub2_");
        Link(Link(Link(branch, L"addr_feature"), L"addr_1"), L"feature");
        branch.As<IVeskCOMDataRowOrgFilInternal>()->GetWorkTime();

        org = nullptr;
        EXPECT_EQ(TryValue(branch, L"parent"), E_FAIL);
    }
    EXPECT_EQ(Platform::ModuleLock::Count(), objects);
}

TEST_F(OrgRowsOfSmallCity, TextsAreEscapedOnce) {
    Add("ad_warnings", {{"warning", L"<18"}});
    Add("fil", {{"org", 1},
                {"title", L"\"А\""},
                {"office", L"1&2"},
                {"wrk_time", 0},
                {"wrk_time_comment", L">8"},
                {"ad_comment", L"a<b\\nc"},
                {"ad_comment_warning", 1}});

    EXPECT_EQ(Org()->GetNameHtml(), L"Рога &amp; &lt;Копыта&gt;");
    const auto branch = Branch();
    EXPECT_EQ(branch->GetTitle(), L"&quot;А&quot;");
    EXPECT_EQ(branch->GetOffice(), L"1&amp;2");
    EXPECT_EQ(branch->GetWorkTimeComment(), L"&gt;8");
    EXPECT_EQ(branch->GetAdComment(), L"<b>a&lt;b<br>c</b>");
    EXPECT_EQ(branch->GetAdCommentText(), L"a<b\r\nc");
    EXPECT_EQ(branch->GetAdCommentWarning(), L"&lt;18");
}

TEST_F(OrgRowsOfSmallCity, WhatDoesNotExistIsRefused) {
    Add("org", {{"name", L"Пусто"}});
    Add("fil", {{"org", 1}});

    EXPECT_EQ(ErrorOf([&] { Org(3); }), "invalid index");
    EXPECT_EQ(ErrorOf([&] { Branch(2); }), "invalid fil index");
    EXPECT_EQ(ErrorOf([&] { Org(2)->GetBranchByIndex(1); }), "fils empty");
    EXPECT_EQ(TryValue(Org(2), L"fil_count"), S_OK);
    for (const wchar_t* name : {L"fil_0", L"fil_1", L"fil_x", L"rub_1", L""})
        EXPECT_EQ(TryValue(Org(2), name), S_FALSE);
    for (const wchar_t* name : {L"addr_feature", L"addr_extinfo", L"addr_1", L"name"})
        EXPECT_EQ(TryValue(Branch().As<IDataRow>(), name), S_FALSE);
}

TEST_F(OrgRowsOfSmallCity, ADamagedScheduleCostsOnlyTheHours) {
    Add("wrk_time", {{"schedule", L"<s><day label='Monday'/></s>"}});
    Add("wrk_time", {{"schedule", L"<s"}});
    for (const int schedule : {1, 2, 9})
        Add("fil", {{"org", 1}, {"office", L"5"}, {"wrk_time", schedule}});

    for (const int row : {1, 2, 3}) {
        EXPECT_FALSE(Branch(row)->GetWorkTime());
        EXPECT_EQ(Branch(row)->GetOffice(), L"5");
    }
}

TEST_F(OrgRowsOfSmallCity, TheReviewLinkJoinsBothHalvesOfTheId) {
    Add("fil", {{"org", 1}, {"uid_gtk", 1}, {"uid_pk", 0x80000005}, {"show_dresk_link", true}});

    EXPECT_TRUE(Branch()->GetShowReviewLink());
    EXPECT_EQ(Branch()->GetReviewLink(),
              "reviews.vesk.test/r/6442450949?utm_source=velm-desktop&utm_medium=link&utm_campaign=organizacii");
}

} // namespace
