#include "data/tables/alias_tables.h"
#include "data/tables/places/place_dictionaries.h"
#include "data/testing/TestCity.h"

#include <gtest/gtest.h>

namespace VeskData {
namespace {

using Texts = std::vector<std::wstring>;

TEST(Dictionary, NamesRowsAndEnumeratesThem) {
    TestCity city;
    for (const auto& [name, oid] : {std::pair(L"Лесной", 11), std::pair(L"Южный", 12), std::pair(L"Полесье", 13)})
        city.Table("district").add_row({{"name", name}, {"map_oid", oid}});
    const auto& areas = city.Get<tbl_district>();

    for (const auto& query : {areas.open_query(), areas.open_query_cached()}) {
        Texts names;
        for (const std::uint32_t row : {3, 0, 1, 4, 3})
            names.push_back(query->get(row));
        EXPECT_EQ(names, (Texts{L"Полесье", L"", L"Лесной", L"", L"Полесье"}));
    }
    EXPECT_EQ(areas.map_oid(2), 12U);
    EXPECT_EQ(areas.map_oid(4), 0U);

    Texts seen;
    const auto collect = [&](std::uint32_t row, const wchar_t* name, std::uint32_t oid) {
        seen.push_back(std::to_wstring(row) + name + std::to_wstring(oid));
        return true;
    };
    EXPECT_EQ(areas.enumerate_map_names(collect, L"ЛЕС"), 2U);
    EXPECT_EQ(seen, (Texts{L"1Лесной11", L"3Полесье13"}));
    EXPECT_EQ(areas.enumerate_map_names(collect, L"север"), 0U);
    EXPECT_EQ(areas.enumerate_names([](auto...) { return true; }), 3U);
    EXPECT_EQ(areas.enumerate_names([](auto...) { return false; }), 1U);
}

TEST(Dictionary, UidNeedsBothColumns) {
    TestCity city;
    city.Table("district").add_row({{"uid_gtk", 4}, {"uid_pk", 77}});
    city.Table("jdstan").add_row({{"uid_pk", 78}});
    const auto both = city.Get<tbl_district>().make_query_uid();
    EXPECT_EQ(both->uid(1), (row_uid{4, 77}));
    EXPECT_EQ(both->uid(2), row_uid());
    const auto half = city.Get<tbl_jdstan>().make_query_uid();
    EXPECT_EQ(half->pk(1), 78U);
    EXPECT_EQ(half->gtk(1), 0U);
    EXPECT_EQ(half->uid(1), row_uid());
}

TEST(Aliases, AreFoundByTheirBaseRowAndByText) {
    TestCity city;
    for (const auto& [station, alias] : {std::pair(2, L"ЦУМ"), std::pair(7, L"Цирк"), std::pair(7, L"Рынок")})
        city.Table("ctr_station_alias").add_row({{"station", station}, {"alias", alias}});
    const auto& aliases = city.Get<tbl_ctr_station_alias>();

    const auto query = aliases.open_query();
    Texts seen;
    for (bool found = query->find(7); found; found = query->next())
        seen.push_back(query->alias());
    EXPECT_EQ(seen, (Texts{L"Цирк", L"Рынок"}));
    EXPECT_FALSE(query->find(3));

    const auto byRow = aliases.open_query_alias();
    EXPECT_EQ(byRow->first_row_of(7), 2U);
    EXPECT_EQ(byRow->first_row_of(3), 0U);
    EXPECT_EQ(byRow->alias(4), nullptr);

    seen.clear();
    const auto collect = [&](std::uint32_t station, const wchar_t* alias) {
        seen.push_back(std::to_wstring(station) + alias);
        return true;
    };
    EXPECT_EQ(aliases.enumerate(collect, L"ц"), 2U);
    EXPECT_EQ(seen, (Texts{L"2ЦУМ", L"7Цирк"}));
}

TEST(Aliases, KeywordsNeedAllThreeLevelsOfRubrics) {
    TestCity city;
    city.Table("rub3_keyword").add_row({{"kwd", L"пицца"}, {"rub3", 5}});
    city.Table("rub3");
    city.Table("rub2");
    EXPECT_EQ(city.Tables().get<tbl_rub3_keyword>(), nullptr);

    city.Table("rub1");
    city.Reopen();
    std::uint32_t rubric = 0;
    city.Get<tbl_rub3_keyword>().enumerate([&](std::uint32_t row, const wchar_t*) { return rubric = row; }, L"ИЦЦ");
    EXPECT_EQ(rubric, 5U);
}

} // namespace
} // namespace VeskData
