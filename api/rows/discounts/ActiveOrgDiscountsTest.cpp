#include "api/rows/discounts/ActiveOrgDiscounts.h"

#include "api/rows/testing/RowTesting.h"
#include "platform/sync/Clock.h"
#include "platform/sync/WallClock.h"

namespace {

using namespace Discounts;
using namespace RowTesting;
using testing::ElementsAre;

/// Noon of 1 January 2012.
constexpr std::int64_t kNow = 1325419200;

enum Discount { kEndless = 1, kEndsNow, kEndsSoon, kNotBegun };

/// An organisation with three branches; the last stands in building 40.
struct ActiveOrgDiscountsTest : SmallCityFixture {
    ActiveOrgDiscountsTest() {
        SetWallClock(std::chrono::system_clock::from_time_t(kNow));
        for (int branch = 1; branch <= 3; ++branch)
            Add("fil", {{"org", 1}});
        Add("city", {});
        Add("street", {{"name", L"Мира"}});
        Add("address_elem", {{"street", 1}, {"building", L"7"}, {"map_oid", 40}});
        List("fil_to_addrelem", 3, {1});

        Add("ad_warnings", {{"warning", L"18+"}});
        Add("ad_discounts", {{"header", L"1 < 2"}, {"warning", 1}, {"web_coupon_href", L"a.example"}});
        Add("ad_discounts", {{"end_time", kNow}});
        Add("ad_discounts", {{"begin_time", kNow - 86400}, {"end_time", kNow + 1}});
        Add("ad_discounts", {{"begin_time", kNow + 86400}});
    }

    void List(std::string_view index, std::uint32_t key, const Numbers& values) {
        for (const std::uint32_t value : values)
            content.tables.index(index).add(key, value);
    }

    static Numbers Ids(const ActiveOrgDiscounts::List& list) {
        Numbers ids;
        for (const DiscountInfo& discount : list)
            ids.push_back(discount.id);
        return ids;
    }

    VirtualClock clock;
};

TEST_F(ActiveOrgDiscountsTest, ListsWhatHasNotEnded) {
    List("org_to_discounts", 1, {kNotBegun, kEndsNow, 99, kEndless});
    List("fil_to_discounts", 1, {kEndsNow});
    List("fil_to_discounts", 2, {kEndsSoon, kEndless});
    List("fil_to_discounts", 3, {kEndsSoon});

    const ActiveOrgDiscounts discounts(Context().GetCity(), 1);
    EXPECT_THAT(Ids(discounts.GetOrgDiscounts()), ElementsAre(kNotBegun, kEndless));
    EXPECT_THAT(discounts.GetFilDiscounts(), ElementsAre(testing::Key(2), testing::Key(3)));
    EXPECT_EQ(discounts.Count(), 5U);
    EXPECT_FALSE(discounts.GetSingleDiscount());
    EXPECT_FALSE(discounts.GetSingleFilDiscount(2));
    EXPECT_EQ(discounts.GetSingleFilDiscount(3), kEndsSoon);
    EXPECT_EQ(discounts.FindFilialOfDiscount(kEndsSoon), 2U);
    EXPECT_EQ(discounts.FindFilialOfDiscount(kNotBegun), 0U);

    const DiscountInfo& info = discounts.GetFilDiscounts().at(3).front();
    EXPECT_EQ(info.Address, L"Мира,&nbsp;7");
    EXPECT_EQ(info.OrgName, L"Рога &amp; &lt;Копыта&gt;");
    EXPECT_EQ(info.BeginTime, L"31 декабря 2011 г.");
    EXPECT_EQ(info.EndTime, L"01 января 2012 г.");
}

TEST_F(ActiveOrgDiscountsTest, LoadsOneInFull) {
    content.options->ddgc = "Назовите код";

    FullDiscountData data;
    ASSERT_TRUE(LoadFullDiscountData(Context().GetCity(), kEndless, 1, 0, data));
    EXPECT_FALSE(LoadFullDiscountData(Context().GetCity(), 99, 1, 3, data));
    EXPECT_EQ(data.Header, L"1 < 2");
    EXPECT_EQ(data.Address + data.BeginTime + data.EndTime, L"");
    EXPECT_EQ(data.Warning, L"18+");
    EXPECT_EQ(data.LinkAlias, L"a.example");
    EXPECT_EQ(data.CommentVelm, L"Назовите код");
    EXPECT_EQ(VeskData::ErrorOf([&] { LoadFullDiscountData(Context().GetCity(), kEndless, 1, 9, data); }),
              "can't execute fil query");
}

TEST_F(ActiveOrgDiscountsTest, RowsTellOfTheDiscountsOfTheirBranches) {
    List("org_to_discounts", 1, {kEndsNow});
    List("fil_to_discounts", 3, {kEndsSoon});

    EXPECT_EQ(ActiveOrgDiscounts(Context().GetCity(), 1).GetSingleDiscount(), kEndsSoon);
    EXPECT_FALSE(Org()->HasCurrentDiscount());
    EXPECT_TRUE(Org()->HasAnyCurrentDiscount());
    EXPECT_EQ(IndexOf(Org()->FindDiscountBranchByBuilding(40).As<VeskCore::IDataRow>()), 3U);
    EXPECT_FALSE(Org()->FindDiscountBranchByBuilding(41));

    Sleep(1000);
    EXPECT_FALSE(Org()->HasAnyCurrentDiscount());
}

TEST_F(ActiveOrgDiscountsTest, ABranchKnowsOfItsOrganisationsEvenWhenItIsAskedFirst) {
    content.tables.table("org").set(1, {"ad_discount_article", L"coupon.html"});
    content.tables.table("org").set(1, {"ad_discount_file", 1});
    List("org_to_discounts", 1, {kEndless});

    const auto branch = Branch();
    EXPECT_FALSE(branch->HasCurrentDiscount());
    EXPECT_TRUE(branch->HasOrgCurrentDiscount());
    EXPECT_TRUE(branch->HasOrgDiscountArticle());
}

} // namespace
