#include "city/BaseQueryCache.h"

#include "city/City.h"
#include "data/testing/TestCity.h"

#include <gtest/gtest.h>

namespace {

using VeskData::ErrorOf;

TEST(BaseQueryCache, KeepsWhatTheCityHasAndReportsWhatItLacks) {
    VeskData::data_file_content content;
    content.tables.table("rub1").add_row({{"name", L"Досуг"}});
    content.tables.table("rub2").add_row({{"name", L"Спорт"}, {"rub1", 1}});
    content.tables.table("rub3").add_row({{"name", L"Катки"}, {"rub2", 1}, {"id", 500}});
    content.tables.table("org").add_row({{"id", 77}});
    content.tables.table("fil").add_row({{"org", 1}, {"http", L"katok.example"}});
    content.tables.index("id_to_org").add(77, 1);
    City context(VeskData::ScratchDataFile(encode_data_file(content)));
    BaseQueryCache& cache = context.GetQueryCache();

    EXPECT_EQ(cache.rub3_query_name(), context.GetQueryCache().rub3_query_name());
    EXPECT_EQ(cache.rub1_query_name()->get(1) + cache.rub2_query_name()->get(1) + cache.rub3_query_name()->get(1),
              L"ДосугСпортКатки");
    EXPECT_EQ(cache.rub3_query_rub3_id()->id(1), 500U);
    ASSERT_TRUE(cache.org_by_id()->seek(77));
    EXPECT_EQ(cache.org_by_id()->value, 1U);
    ASSERT_TRUE(cache.contact_query()->find(1));
    EXPECT_STREQ(cache.contact_query()->eaddr(), L"katok.example");
    EXPECT_EQ(cache.phone_format_query()->format(1), L"");

    for (int attempt = 0; attempt < 2; ++attempt) {
        EXPECT_EQ(cache.rub3_query_priority(), nullptr);
        EXPECT_EQ(cache.org_to_discounts_cursor(), nullptr);
        EXPECT_EQ(ErrorOf([&] { cache.ctr_route_query(); }), "ctr_route::query is inaccessible");
    }
}

TEST(BaseQueryCache, HasNoContactsWithoutBranches) {
    City context(VeskData::ScratchDataFile(encode_data_file(VeskData::data_file_content())));
    EXPECT_EQ(ErrorOf([&] { context.GetQueryCache().contact_query(); }), "filial contact_query is inaccessible");
}

} // namespace
