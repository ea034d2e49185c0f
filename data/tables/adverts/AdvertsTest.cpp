#include "data/tables/adverts/advert_tables.h"
#include "data/tables/adverts/picture_tables.h"
#include "data/tables/adverts/start_groups.h"
#include "data/tables/adverts/tbl_ad_discounts.h"
#include "data/testing/TestCity.h"

#include <gtest/gtest.h>

namespace VeskData {
namespace {

class Adverts : public testing::Test, protected TestCity {};

TEST_F(Adverts, ARubricsAdvertisersAreFoundInAscendingOrder) {
    for (const auto& [rub, org] : {std::pair(1, 3), {1, 5}, {1, 9}, {2, 12}})
        Table("org_adprop").add_row({{"rub", rub}, {"org", org}, {"ad_listpos", org * 10}, {"ad_microcomment", L""}});
    const auto adverts = Get<tbl_adprop>().open_query_orgadprop();
    EXPECT_FALSE(adverts->find_org(3));
    ASSERT_TRUE(adverts->find(1));
    for (const auto& [org, position] : {std::pair(5, 50U), {4, 0}, {9, 90}, {12, 0}, {9, 0}})
        EXPECT_EQ(adverts->find_org(org) ? adverts->ad_listpos() : 0, position) << org;
    ASSERT_TRUE(adverts->find(2) && adverts->find_org(12));
    EXPECT_EQ(adverts->ad_microcomment(), nullptr);
}

TEST_F(Adverts, DiscountsAreListedThroughTheirIndexes) {
    Table("ad_discounts").add_row({{"header", L"Утро"}, {"begin_time", 0xFFFFFFFF}});
    Table("ad_discounts").add_row({{"header", L"Вечер"}, {"end_time", 7}});
    for (const std::uint32_t row : {2, 9, 1, 2}) {
        Index("fil_to_discounts").add(4, row);
        Index("org_to_discounts").add(4, row);
    }
    std::wstring seen;
    const auto visit = [&](const tbl_ad_discounts::discountdata& discount) {
        seen += discount.header + std::to_wstring(discount.begin_time) + L'-' + std::to_wstring(discount.end_time);
        return discount.row != 1;
    };
    EXPECT_EQ(Get<tbl_ad_discounts>().for_each_fil_discount(visit, 4), 2);
    EXPECT_EQ(Get<tbl_ad_discounts>().for_each_fil_discount(visit, 5), 0);
    EXPECT_EQ(Get<tbl_ad_discounts>().for_each_org_discount(visit, 4), 0) << "the file has no organisations";
    EXPECT_EQ(seen, L"Вечер0-7Утро4294967295-0");
}

TEST_F(Adverts, RowsOfAKeyEndWithIt) {
    Table("start_org_group");
    for (const auto& [key, org] : {std::pair(1, 7), {1, 8}, {3, 9}}) {
        Table("start_org_group_org").add_row({{"start_org_group", key}, {"org", org}});
        Table("rub3_advertisement").add_row({{"rub", key}, {"org", org}});
    }
    const auto members = Get<tbl_start_org_group_org>().open_query();
    ASSERT_TRUE(members->find(1) && members->next());
    EXPECT_EQ(members->org(), 8U);
    EXPECT_FALSE(members->next() || members->find(2));
    EXPECT_EQ(Get<tbl_rub3_advertisement>().open_query()->rows_of(3), (row_range{3, 1}));
    EXPECT_EQ(Get<tbl_rub3_advertisement>().open_query()->rows_of(2), (row_range{1, 0}));
}

TEST_F(Adverts, PicturesComeBackUnchanged) {
    Table("back_splash").add_row({{"ad_file", 4}, {"ad_article", L"a.html"}, {"pict", byte_string{0, 0xA7, 0xFF}}});
    Table("front_splash");
    Table("chm_store").add_row({});
    const auto splash = Get<tbl_back_splash>().make_query();
    EXPECT_FALSE(splash->seek(0) || splash->seek(2));
    ASSERT_TRUE(splash->seek(1));
    EXPECT_EQ(splash->pict(), (byte_string{0, 0xA7, 0xFF}));
    EXPECT_STREQ(splash->ad_article(), L"a.html");
    EXPECT_EQ(splash->org(), 0U);
    EXPECT_FALSE(Get<tbl_front_splash>().make_query()->first());
    const auto help = Get<tbl_chm_store>().make_query();
    EXPECT_TRUE(help->seek(1) && help->data().empty());
}

} // namespace
} // namespace VeskData
