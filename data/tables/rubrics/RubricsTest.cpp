#include "data/tables/rubrics/rubric_tables.h"
#include "data/testing/TestCity.h"

#include <gtest/gtest.h>

namespace VeskData {
namespace {

class Rubrics : public testing::Test, protected TestCity {
protected:
    Rubrics() {
        for (const wchar_t* name : {L"Досуг", L"Еда", L"Пусто"})
            Table("rub1").add_row({{"name", name}});
        for (const auto& [name, parent] :
             {std::pair(L"Ничьи", 0), {L"Кино", 1}, {L"Клубы", 1}, {L"Спорт", 1}, {L"Кафе", 2}})
            Table("rub2").add_row({{"name", name}, {"rub1", parent}});
        for (const auto& [name, parent] :
             {std::pair(L"Сирота", 0), {L"Спортлото", 1}, {L"Залы", 2}, {L"Катки", 4}, {L"Спортзалы", 4}, {L"Бары", 5}})
            Table("rub3").add_row({{"name", name}, {"rub2", parent}});
    }

    std::wstring Tree(std::wstring_view filter, bool use_aliases) {
        std::wstring seen;
        const auto visit = [&](std::uint32_t, std::wstring section, std::uint32_t, const wchar_t* group, std::uint32_t,
                               const wchar_t* name, const std::vector<std::wstring>& aliases, std::uint32_t match) {
            seen += section + L'/' + group + L'/' + name + std::to_wstring(match);
            for (const std::wstring& alias : aliases)
                seen += L'=' + alias;
            seen += L' ';
            return true;
        };
        const std::uint32_t calls = Get<tbl_rub3>().enumerate_tree(visit, filter, use_aliases);
        EXPECT_EQ(calls, std::ranges::count(seen, L' '));
        return seen;
    }
};

TEST_F(Rubrics, AGroupWithoutChildrenDoesNotEndTheWalk) {
    std::wstring seen;
    std::uint32_t last = 0;
    const auto visit = [&](std::uint32_t, std::wstring group, std::uint32_t rub3, const wchar_t* name) {
        seen += group + L'/' + name + L' ';
        return rub3 != last;
    };
    EXPECT_EQ(Get<tbl_rub3>().for_each_in_rub1(visit, 1), 3U);
    EXPECT_EQ(seen, L"Кино/Залы Спорт/Катки Спорт/Спортзалы ");
    EXPECT_EQ(Get<tbl_rub3>().for_each_in_rub1(visit, 3), 0U);
    last = 3;
    EXPECT_EQ(Get<tbl_rub3>().for_each_in_rub1(visit, 1), 1U);
    EXPECT_EQ(Get<tbl_rub3>().for_each_in_rub2([](auto...) { return true; }, 3), 0U);
}

TEST_F(Rubrics, TheTreeTellsWhyARubricMatches) {
    Table("rub3_keyword").add_row({{"kwd", L"спортбар"}, {"rub3", 6}});
    EXPECT_EQ(Tree(L"", false), L"Досуг/Кино/Залы0 Досуг/Спорт/Катки0 Досуг/Спорт/Спортзалы0 Еда/Кафе/Бары0 ");
    EXPECT_EQ(Tree(L"СПОРТ", false), L"Досуг/Спорт/Катки2 Досуг/Спорт/Спортзалы3 ");
    EXPECT_EQ(Tree(L"спорт", true), L"Досуг/Спорт/Катки2 Досуг/Спорт/Спортзалы3 Еда/Кафе/Бары4=спортбар ");

    for (const auto& [rub3, alias] : {std::pair(4, L"Лёд"), {4, L"Спортлёд"}, {5, L"Спорткомплексы"}})
        Table("rub3_alias").add_row({{"rub3", rub3}, {"alias", alias}});
    Reopen();
    EXPECT_EQ(Tree(L"спорт", true), L"Досуг/Спорт/Катки4=Спортлёд Досуг/Спорт/Спортзалы3=Спорткомплексы ");
}

TEST_F(Rubrics, QueriesGoUpAndDownAndDoWithoutOptionalColumns) {
    const auto parents = Get<tbl_rub2>().open_query_rub1();
    EXPECT_EQ(parents->first_row_of(1), 2U);
    EXPECT_EQ(parents->run_length(), 3U);
    EXPECT_EQ(parents->first_row_of(3), 0U);
    EXPECT_EQ(Get<tbl_rub3>().open_query_rub2()->key_of(6), 5U);
    EXPECT_EQ(Get<tbl_rub3>().open_query_rub3_id(), nullptr);
    EXPECT_EQ(Get<tbl_rub3>().open_query_priority(), nullptr);
    EXPECT_EQ(Get<tbl_rub3>().open_query_popularity()->popularity(1), 0U);
    EXPECT_EQ(Get<tbl_rub1>().open_query_rub1()->pict(1), 0U);
}

} // namespace
} // namespace VeskData
