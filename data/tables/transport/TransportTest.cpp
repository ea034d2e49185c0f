#include "data/tables/transport/network_tables.h"
#include "data/tables/transport/tbl_ctr_route.h"
#include "data/tables/transport/tbl_ctr_station.h"
#include "data/testing/TestCity.h"

#include <gtest/gtest.h>

namespace VeskData {
namespace {

using Numbers = std::vector<std::uint32_t>;

class Transport : public testing::Test, protected TestCity {
protected:
    void AddCities() {
        Table("city").add_row({{"name", L"Вельск"}, {"default_city", true}});
        Table("city").add_row({{"name", L"Озёрный"}});
    }

    void AddRows(std::string_view table, std::string_view column, const Numbers& values) {
        for (const std::uint32_t value : values)
            Table(table).add_row({{column, value}});
    }
};

TEST_F(Transport, StationsAndRoutesNameTheirCity) {
    Table("ctr_station").add_row({{"name", L"Вокзал"}, {"city", 1}});
    Table("ctr_station").add_row({{"name", L"Озёрный"}, {"city", 2}});
    Table("ctr_route").add_row({{"name", L"5"}, {"city", 1}, {"type", tbl_ctr_route::route_type_tram}});
    Table("ctr_route").add_row({{"name", L"101"}, {"city", 2}});
    EXPECT_EQ(Get<tbl_ctr_station>().open_query_station()->full_name(2), (name_in_city{2, L"Озёрный", 0, L""}));
    EXPECT_EQ(Get<tbl_ctr_route>().open_query_info()->info(2), (name_in_city{2, L"101", 2, L""}));

    AddCities();
    Reopen();
    const auto stations = Get<tbl_ctr_station>().open_query_station();
    EXPECT_EQ(stations->full_name(1), (name_in_city{1, L"Вокзал", 1, L""}));
    EXPECT_EQ(stations->full_name(2).full_name(), L"Озёрный, Озёрный");
    EXPECT_EQ(stations->full_name(3), name_in_city{3});
    EXPECT_EQ(stations->name(3), nullptr);

    const auto routes = Get<tbl_ctr_route>().open_query_info();
    EXPECT_EQ(route_display_name(routes->info(1)), L"5");
    EXPECT_EQ(route_display_name(routes->info(2)), L"101 (Озёрный)");
    EXPECT_EQ(routes->type(1), 3U);
    EXPECT_EQ(routes->type(3), 0xFFFFFFFF);
}

TEST_F(Transport, ClusterScanWalksRuns) {
    AddRows("ctr_station", "ctr_cluster", {7, 7, 9});
    const auto scan = Get<tbl_ctr_station>().open_query_cluster_scan();
    Numbers seen;
    for (bool found = scan->first(); found; found = scan->next())
        seen.insert(seen.end(), {scan->value(), scan->first_row(), scan->last_row()});
    EXPECT_EQ(seen, (Numbers{7, 1, 2, 9, 3, 3}));
}

TEST_F(Transport, TypesHaveNamesAndPictures) {
    Table("tr_type_info").add_row({{"type", 1}});
    Table("tr_type_info").add_row({{"type", 5}, {"name", L"Метро"}, {"dict_pict", byte_string{1, 0, 2}}});
    const auto types = Get<tbl_tr_type_info>().open_query_tr_type_info();
    EXPECT_EQ(types->row_of(3), 0U);
    EXPECT_STREQ(types->name(types->row_of(5)), L"Метро");
    EXPECT_EQ(types->picture(2), (byte_string{1, 0, 2}));
    EXPECT_EQ(types->picture(1), byte_string());
    EXPECT_EQ(types->type(3), 0xFFFFFFFF);
    EXPECT_EQ(ErrorOf([&] { types->picture(3); }), "invalid index");
}

TEST_F(Transport, AdvertsOfATypeTakeTurns) {
    AddRows("ad_tr_blocks", "tr_type", {1, 1, 1, 1, 3, 3, 3, 4});
    const auto blocks = Get<tbl_ad_tr_blocks>().open_query();
    EXPECT_EQ(blocks->range(3), (row_range{5, 3}));
    EXPECT_EQ(blocks->range(2), row_range());
    EXPECT_EQ((Numbers{blocks->next_block(3, 5), blocks->next_block(3, 7), blocks->next_block(3, 0),
                       blocks->next_block(2, 4)}),
              (Numbers{6, 5, 5, 0}));
}

TEST_F(Transport, AbsentKeysGiveEmptyRuns) {
    AddRows("ctr_st_stop", "station", {1, 3, 3});
    AddRows("ctr_keystop", "route", {1, 3, 3});
    AddRows("ctr_segment", "rt_stop", {1, 3, 3});
    AddRows("ctr_route_trip", "route", {1, 3, 3});
    AddRows("ctr_crossing", "from", {1, 3, 3});
    AddRows("station_type", "type", {1, 3});
    const auto runs = [](const auto& table) {
        const auto query = table.open_query_info();
        return std::vector{query->rows_of(3), query->rows_of(2), query->rows_of(4)};
    };
    const std::vector<row_range> usual = {{2, 2}, {1, 0}, {1, 0}};
    EXPECT_EQ(runs(Get<tbl_ctr_keystop>()), usual);
    EXPECT_EQ(runs(Get<tbl_ctr_segment>()), usual);
    EXPECT_EQ(runs(Get<tbl_ctr_route_trip>()), usual);
    EXPECT_EQ(runs(Get<tbl_ctr_crossing>()), usual);
    EXPECT_EQ(runs(Get<tbl_ctr_st_stop>()), (std::vector<row_range>{{2, 2}, {2, 0}, {0, 0}}));
    EXPECT_EQ(Get<tbl_station_type>().open_query_info()->first_row_of(2), 0U);
    EXPECT_STREQ(Get<tbl_ctr_route_trip>().open_query_info()->name(1), L"");
}

TEST_F(Transport, StopKnowsTheRunOfItsTrip) {
    AddRows("ctr_rt_stop", "rt_trip", {1, 1, 4, 4, 4, 5});
    Table("ctr_rt_stop").set(4, {"lnd_flags", -2});
    const auto stops = Get<tbl_ctr_rt_stop>().open_query_info();
    EXPECT_EQ((Numbers{stops->key_of(4), stops->run_size(4), stops->run_first(4), stops->run_last(4)}),
              (Numbers{4, 3, 3, 5}));
    EXPECT_EQ((Numbers{stops->count_of(4), stops->first_row_of(4), stops->last_row_of(4)}), (Numbers{3, 3, 5}));
    EXPECT_EQ((Numbers{stops->run_last(7), stops->last_row_of(2), stops->count_of(6)}), (Numbers{0, 0, 0}));
    EXPECT_EQ(stops->lnd_flags(4), -2);
}

} // namespace
} // namespace VeskData
