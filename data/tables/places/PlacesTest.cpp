#include "data/tables/places/address_lookup.h"
#include "data/tables/places/place_dictionaries.h"
#include "data/tables/places/tbl_building.h"
#include "data/tables/places/tbl_city.h"
#include "data/tables/places/tbl_map_layer.h"
#include "data/tables/places/tbl_street.h"
#include "data/testing/TestCity.h"

#include <gtest/gtest.h>

namespace VeskData {
namespace {

using Rows = std::vector<std::uint32_t>;

Rows RowsOf(const std::vector<address_record>& addresses) {
    Rows rows;
    for (const address_record& address : addresses)
        rows.push_back(address.row);
    return rows;
}

class Places : public testing::Test, protected TestCity {
protected:
    Places() {
        content.header.name = L"Вельск";
        Table("city").add_row({{"name", L"Вельск"}, {"default_city", true}, {"map_oid", 900}});
        Table("city").add_row({{"name", L"Озёрный"}, {"city_type", 1}});
        AddStreet(L"Мира", 2, true, true);
        AddStreet(L"Мира", 1, true, false);
        AddStreet(L"Мирная", 1, false, true);
        AddStreet(L"ОЗЁРНЫЙ", 2, true, true);
        AddStreet(L"Лесная", 2, true, false);
        AddAddress(1, L"5", 1, 50);
        AddAddress(2, L"112А", 0, 0);
        AddAddress(2, L"12А", 2, 51);
        AddAddress(2, L"7", 0, 52);
        AddAddress(3, L"1<2", 1, 51);
        AddAddress(5, L"9", 2, 50);
        Table("address_elem").set(4, {"is_dir", false});
        Table("address_elem").set(2, {"is_map", false});
        Index("fil_to_addrelem").add(1, 3);
        Index("fil_to_addrelem").add(1, 5);
        Index("fil_to_addrelem").add(2, 2);
        Table("org");
        Table("fil");
    }

    void AddStreet(const wchar_t* name, int city, bool isMap, bool isDir) {
        Table("street").add_row({{"name", name}, {"city", city}, {"is_map", isMap}, {"is_dir", isDir}});
    }

    void AddAddress(int street, const wchar_t* building, int priority, int oid) {
        const std::uint32_t row = Table("address_elem")
                                      .add_row({{"street", street},
                                                {"building", building},
                                                {"priority", priority},
                                                {"map_oid", oid},
                                                {"is_map", true},
                                                {"is_dir", true},
                                                {"map_x", -oid},
                                                {"map_y", 2 * oid}});
        if (oid != 0)
            Index("map_to_addrelem").add(oid, row);
    }

    name_in_city Street(std::uint32_t row) { return Get<tbl_street>().open_query_street_name()->get(row); }
};

TEST_F(Places, DefaultCityAndNamesakeAreLeftOutOfNames) {
    Table("district").add_row({{"name", L"озёрный"}, {"city", 2}});
    Table("district").add_row({{"name", L"Центр"}, {"city", 2}});
    EXPECT_EQ(Get<tbl_city>().default_city_row(), 1);
    EXPECT_EQ(Street(1).full_name(), L"Озёрный, Мира");
    EXPECT_EQ(Street(2), (name_in_city{2, L"Мира", 1, L""}));
    EXPECT_EQ(Street(4), (name_in_city{4, L"ОЗЁРНЫЙ", 2, L""}));
    EXPECT_EQ(Street(6), name_in_city());

    const auto districts = Get<tbl_district>().open_query_full_district_name();
    EXPECT_EQ(districts->get(1).full_name(), L"озёрный");
    EXPECT_EQ(districts->get(2).full_name(), L"Озёрный, Центр");
    EXPECT_EQ(districts->get(3), name_in_city());
}

TEST_F(Places, EveryCityIsNamedWhenAStreetHasNone) {
    AddStreet(L"Трасса", 0, true, true);
    EXPECT_EQ(Get<tbl_city>().default_city_row(), 0);
    EXPECT_EQ(Street(2).full_name(), L"Вельск, Мира");
    EXPECT_EQ(find_city_row(File(), L"Вельск"), 0);
    EXPECT_EQ(find_street_row(File(), L"Вельск", L"трасса"), 6U);
    EXPECT_EQ(find_street_row(File(), L"", L"Мира"), 0U);
}

TEST_F(Places, CityQuery) {
    Table("city_type").add_row({{"name", L"посёлок"}, {"name_abbr", L"пос."}});
    const auto cities = Get<tbl_city>().open_query_city();
    EXPECT_TRUE(cities->is_default(1));
    EXPECT_FALSE(cities->is_default(2));
    EXPECT_EQ(Get<tbl_city>().find_city(1), 900U);
    EXPECT_EQ(Get<tbl_city_type>().open_query()->name_abbr(cities->city_type(2)), L"пос.");

    Table("city").column("default_city").set_stored(false);
    Reopen();
    EXPECT_EQ(Get<tbl_city>().default_city_row(), -1);
    EXPECT_EQ(Street(2).full_name(), L"Вельск, Мира");
}

TEST_F(Places, StreetsAreFilteredByFlagNameAndCity) {
    Index("map_to_street").add(30, 5);
    Index("map_to_street").add(30, 1);
    const auto& streets = Get<tbl_street>();
    const auto found = [&](auto enumerate, std::wstring_view name, std::uint32_t city) {
        Rows rows;
        const auto collect = [&](const name_in_city& street) { return rows.push_back(street.row), true; };
        const std::uint32_t calls = (streets.*enumerate)(collect, name, city);
        EXPECT_EQ(calls, rows.size());
        return rows;
    };
    EXPECT_EQ(found(&tbl_street::enumerate_streets, L"", tbl_street::kAnyCity), (Rows{1, 2, 3, 4, 5}));
    EXPECT_EQ(found(&tbl_street::enumerate_streets, L"мир", 1), (Rows{2, 3}));
    EXPECT_EQ(found(&tbl_street::enumerate_map_streets, L"МИР", tbl_street::kAnyCity), (Rows{1, 2}));
    EXPECT_EQ(found(&tbl_street::enumerate_dir_streets, L"", 2), (Rows{1, 4}));
    EXPECT_EQ(streets.street_name_of_map_object(30).full_name(), L"Озёрный, Лесная");
    EXPECT_EQ(streets.street_name_of_map_object(31), name_in_city());
}

TEST_F(Places, AddressesOfABuildingComeByPriority) {
    const auto& addresses = Get<tbl_address_elem>();
    EXPECT_EQ(*addresses.open_query_address()->get(3), (address_record{Street(2), L"12А", 2, 3}));
    EXPECT_EQ(addresses.open_query_address()->get(7), nullptr);
    EXPECT_EQ(RowsOf(addresses.building_addresses(3)), (Rows{5, 3}));
    EXPECT_EQ(RowsOf(addresses.building_addresses(2)), Rows{2});
    EXPECT_EQ(RowsOf(addresses.building_addresses(7)), Rows());

    const auto ofBranch = addresses.addresses_of_filial();
    const std::vector<address_record>& first = ofBranch->get(1);
    EXPECT_TRUE(ofBranch->get(3).empty());
    EXPECT_EQ(RowsOf(first), (Rows{5, 3}));
}

TEST_F(Places, AddressesOfAStreet) {
    const auto& addresses = Get<tbl_address_elem>();
    Rows rows;
    const auto collect = [&](std::uint32_t row, auto...) { return rows.push_back(row), true; };
    EXPECT_EQ(addresses.enumerate_addresses(collect, 2, L"12а"), 2U);
    EXPECT_EQ(addresses.enumerate_map_addresses(collect, 2), 2U);
    EXPECT_EQ(addresses.enumerate_dir_addresses(collect, 2, L"7"), 0U);
    EXPECT_EQ(addresses.enumerate_addresses(collect, 4), 0U);
    EXPECT_EQ(addresses.enumerate_dir_rows(collect, 2), 2U);
    EXPECT_EQ(rows, (Rows{2, 3, 3, 4, 2, 3}));
}

TEST_F(Places, OnlyAddressesOnTheMapHaveCoordinates) {
    const auto points = Get<tbl_address_elem>().open_query_mapcoord_cached();
    EXPECT_EQ(points->get_for_filial(1), 51U);
    EXPECT_EQ(std::pair(points->map_x(), points->map_y()), std::pair(-51, 102));
    EXPECT_EQ(points->get_for_filial(3), 0U);
    EXPECT_FALSE(points->has_coordinates());
    EXPECT_FALSE(points->filial_has_coordinates(2));

    for (const bool onlyDir : {false, true}) {
        const auto scan = Get<tbl_address_elem>().open_query_mapcoord_scan(onlyDir);
        std::vector<int> xs;
        for (bool found = scan->first(); found; found = scan->next())
            xs.push_back(scan->map_x());
        EXPECT_EQ(xs, (onlyDir ? std::vector{-50, -51, -51, -50} : std::vector{-50, -51, -52, -51, -50}));
    }
}

TEST_F(Places, OneCoordinateColumnCountsAsNone) {
    Table("address_elem").column("map_y").set_stored(false);
    const auto& addresses = Get<tbl_address_elem>();
    const auto query = addresses.open_query_mapoid();
    EXPECT_EQ(query->get(1), 50U);
    EXPECT_FALSE(query->has_coordinates());
    EXPECT_EQ(query->map_x(), 0);
    EXPECT_EQ(addresses.open_query_mapcoord_cached(), nullptr);
    EXPECT_EQ(addresses.open_query_mapcoord_scan(true), nullptr);
}

TEST_F(Places, RowsAreFoundByNames) {
    EXPECT_EQ(find_city_row(File(), L""), 1);
    EXPECT_EQ(find_city_row(File(), L"озёрный"), 2);
    EXPECT_EQ(find_city_row(File(), L"Озёр"), -1);
    EXPECT_EQ(find_street_row(File(), L"", L"мира"), 2U);
    EXPECT_EQ(find_street_row(File(), L"Озёрный", L"Мира"), 1U);
    EXPECT_EQ(find_street_row(File(), L"Вельск", L"Лесная"), 0U);
    EXPECT_EQ(find_street_row(File(), L"", L"Мирная"), 0U);
    EXPECT_EQ(find_address_row(File(), L"", L"Мира", L"12а"), 3U);
    EXPECT_EQ(find_address_row(File(), L"", L"Мира", L"112А"), 0U);
    EXPECT_EQ(find_address_row(File(), L"Тверь", L"Мира", L"5"), 0U);

    TestCity empty;
    EXPECT_EQ(find_city_row(empty.File(), L""), 0);
    EXPECT_EQ(find_city_row(empty.File(), L"Вельск"), -1);
}

TEST_F(Places, AnExactNameWinsOverAnEarlierOneThatContainsIt) {
    Table("address_elem").set(2, {"is_map", true});
    EXPECT_EQ(find_address_row(File(), L"", L"мир", L"12а", name_match::exact_or_part), 3U);
    EXPECT_EQ(find_address_row(File(), L"", L"мир", L"2а", name_match::exact_or_part), 2U);
    EXPECT_EQ(find_address_row(File(), L"зёрн", L"Мира", L"5", name_match::exact_or_part), 1U);
}

TEST_F(Places, AddressTextOfABuilding) {
    EXPECT_EQ(address_text_of_map_object(Tables(), 51, L" / ", L"; "), L"Мирная,&nbsp;1&lt;2 / Мира,&nbsp;12А");
    EXPECT_EQ(address_text_of_map_object(Tables(), 50, L" / ", L"; "), L"Озёрный, Мира,&nbsp;5; Лесная,&nbsp;9");
    EXPECT_EQ(address_text_of_map_object(Tables(), 50, L" / "), L"Озёрный, Мира,&nbsp;5 / Лесная,&nbsp;9");
    EXPECT_EQ(address_text_of_map_object(Tables(), 51, nullptr, L"; "), L"Мирная,&nbsp;1&lt;2");
    EXPECT_EQ(address_text_of_map_object(Tables(), 99, L" / "), L"");
    EXPECT_EQ(address_element_text({.building = L"5"}), L"5");
}

TEST_F(Places, BuildingInformation) {
    Table("building").add_row({{"post_index", L"165150"}, {"purpose", 1}, {"name", 1}});
    Table("building").add_row({{"post_index", L"165151"}, {"purpose", 1}});
    Table("bld_name").add_row({{"name", L"Парус"}});
    Table("bld_info").add_row({{"map_oid", 50}, {"elev_min", 5}, {"elev_add", 4}});
    EXPECT_EQ(Tables().get<tbl_building>(), nullptr);

    Index("map_to_building").add(50, 1);
    Index("map_to_building").add(51, 2);
    Reopen();
    EXPECT_EQ(Get<tbl_building>().building_info(50), (building_information{L"165150", L"Парус", L""}));
    EXPECT_EQ(Get<tbl_building>().building_info(51), (building_information{L"165151", L"", L""}));
    EXPECT_EQ(Get<tbl_building>().building_info(52), building_information());

    const auto floors = Get<tbl_bld_info>().make_query_info();
    EXPECT_FALSE(floors->find(49));
    ASSERT_TRUE(floors->find(50));
    EXPECT_EQ(std::pair(floors->elev_min(), floors->elev_top()), std::pair(5U, 9U));
}

TEST_F(Places, SightsRoadNamesAndLayers) {
    Table("sight").add_row({{"name", L"Ротонда"}, {"type", 1}, {"map_oid", 7}, {"map_oid_bld", 8}, {"info", L"1890"}});
    Table("sight_type").add_row({{"name", L"Памятник"}});
    Table("road_name").add_row({{"name", L"улица Мира"}, {"name_d", L"улице Мира"}});
    Table("map_layer").add_row({{"code", L"UMLRHOUS"}, {"mul", 16}, {"add", 3}});

    const auto sight = Get<tbl_sight>().open_query_sight();
    ASSERT_TRUE(sight->seek(1));
    EXPECT_FALSE(sight->seek(2));
    EXPECT_EQ(sight->type_name() + sight->name() + sight->info(), L"ПамятникРотонда1890");
    EXPECT_EQ(std::pair(sight->map_oid(), sight->map_oid_bld()), std::pair(7U, 8U));

    const auto roads = Get<tbl_road_name>().open_query_road_name();
    EXPECT_EQ(roads->name_d(1), L"улице Мира");
    EXPECT_EQ(roads->name_v(1), L"");

    const auto layers = Get<tbl_map_layer>().open_query_map_layer();
    EXPECT_EQ(std::pair(layers->mul(1), layers->add(1)), std::pair(16U, 3U));
    EXPECT_EQ(layers->code(2), nullptr);
}

} // namespace
} // namespace VeskData
