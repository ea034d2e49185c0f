#include "data/tables/organisations/list_by_params.h"
#include "data/tables/organisations/tbl_fil.h"
#include "data/testing/TestCity.h"

#include <gtest/gtest.h>

namespace VeskData {
namespace {

using Search = tbl_org::list_by_params;

/// Gives the listed answers, and accepts every other row.
class ScriptedFilter : public tbl_org::i_external_index_filter {
public:
    explicit ScriptedFilter(std::map<std::uint32_t, std::int32_t> answers) : m_answers(std::move(answers)) {}

    std::int32_t check(std::uint32_t row) override { return m_answers[row]; }

private:
    std::map<std::uint32_t, std::int32_t> m_answers;
};

std::shared_ptr<ScriptedFilter> Answering(std::uint32_t row, std::int32_t answer) {
    return std::make_shared<ScriptedFilter>(std::map<std::uint32_t, std::int32_t>{{row, answer}});
}

std::unique_ptr<i_filter_spatial> Strip(std::int32_t from_x, std::int32_t to_x) {
    return make_filter_spatial_rectangle(from_x, 0, to_x, 10);
}

///     organisation   branch   addresses   street   building at x
///     1 Аптека       1        1           1        10
///                    2        2, 4        1, 2     20, on the corner
///     2 Банк         none
///     3 Кафе         3        5           2        30
///                    4        3           1        not on the map
///     4 Каток        5        none
class Organisations : public testing::Test, protected TestCity {
protected:
    Organisations() {
        for (const char* table : {"city", "street", "rub1", "rub2", "rub3"})
            Table(table);
        for (const wchar_t* name : {L"Аптека", L"Банк", L"Кафе", L"Каток"})
            Table("org").add_row({{"name", name}});
        for (const int org : {1, 1, 3, 3, 4})
            Table("fil").add_row({{"org", org}});
        for (const auto& [street, x, fil] : {std::tuple(1, 10, 1), {1, 20, 2}, {1, 0, 4}, {2, 20, 2}, {2, 30, 3}}) {
            const std::uint32_t address =
                Table("address_elem")
                    .add_row({{"street", street}, {"is_dir", true}, {"map_oid", x}, {"map_x", x}, {"map_y", 5}});
            Index("addrelem_to_fil").add(address, fil);
            Index("fil_to_addrelem").add(fil, address);
            Index("map_to_addrelem").add(x, address);
        }
    }

    /// As "1: 1 (2); 3: 3;", where brackets hold a branch that is only always shown.
    std::string Found(const std::function<void(Search&)>& set_parameters) {
        Reopen();
        const auto search = Get<tbl_org>().open_list_by_params();
        set_parameters(*search);
        std::string found;
        const std::uint32_t records = search->run([&](const org_list_item* item) {
            found += (found.empty() ? "" : " ") + std::to_string(item->org) + ':';
            for (const fil_list_item& fil : item->fils)
                found += fil.only_always_shown ? " (" + std::to_string(fil.fil) + ')' : ' ' + std::to_string(fil.fil);
            found += ';';
            return true;
        });
        EXPECT_EQ(records, std::ranges::count(found, ';'));
        return found;
    }

    static constexpr char kAll[] = "1: 1 2; 2:; 3: 3 4; 4: 5;";
};

TEST_F(Organisations, AreasNarrowOtherPlacesAndAVicinityWidensAStreet) {
    EXPECT_EQ(Found([](Search& s) { s.set_street(1); }), "1: 1 2; 3: 4;");
    EXPECT_EQ(Found([](Search& s) { s.set_street(1, Strip(25, 35)); }), "1: 1 2; 3: 3;");
    const auto narrowed = [this](const std::function<void(Search&)>& set_place) {
        return Found([&](Search& search) {
            search.add_spatial_filter(Strip(0, 30));
            search.add_spatial_filter(Strip(20, 99));
            set_place(search);
        });
    };
    EXPECT_EQ(narrowed([](Search&) {}), "1: 2; 3: 3;");
    EXPECT_EQ(narrowed([](Search& s) { s.set_street(1); }), "1: 2;");
    EXPECT_EQ(narrowed([](Search& s) { s.set_street(2, Strip(0, 15)); }), "1: 2; 3: 3;");
    EXPECT_EQ(narrowed([](Search& s) { s.set_building(20); }), "1: 2;");
    EXPECT_EQ(narrowed([](Search& s) { s.set_building(10); }), "");
    EXPECT_EQ(narrowed([](Search& s) { s.set_address(3); }), "");
    EXPECT_EQ(narrowed([](Search& s) { s.add_spatial_filter(Strip(0, 10)); }), "");
}

TEST_F(Organisations, OnlyTheFirstAddressOfABuildingCountsInAnArea) {
    Index("addrelem_to_fil").add(4, 5);
    EXPECT_EQ(Found([](Search& s) { s.add_spatial_filter(Strip(20, 20)); }), "1: 2;");
    EXPECT_EQ(Found([](Search& s) { s.set_street(2, Strip(20, 20)); }), "1: 2; 3: 3;");
    EXPECT_EQ(Found([](Search& s) { s.set_street(2, Strip(90, 99)); }), "1: 2; 3: 3; 4: 5;");
}

TEST_F(Organisations, ExternalFiltersJumpAndAnyNegativeAnswerEndsTheSearch) {
    EXPECT_EQ(Found([](Search& s) { s.add_org_filter(Answering(1, 3)); }), "4: 5;");
    EXPECT_EQ(Found([](Search& s) { s.add_org_filter(Answering(3, -2)); }), "1: 1 2; 2:;");
    EXPECT_EQ(Found([](Search& s) { s.add_fil_filter(Answering(2, 2)); }), "1: 1; 3: 4; 4: 5;");
    EXPECT_EQ(Found([](Search& s) { s.add_fil_filter(Answering(4, -2)); }), "1: 1 2; 3: 3;");
    EXPECT_EQ(Get<tbl_org>().open_list_by_params()->run([](const org_list_item*) { return false; }), 1U);
}

TEST_F(Organisations, FiltersJumpAmongTheBranchesOfAPlace) {
    for (const int stray : {2, 99})
        Index("addrelem_to_fil").add(3, stray);
    const auto in_street = [this](std::uint32_t fil, std::int32_t answer) {
        return Found([=](Search& search) {
            search.set_street(1);
            search.add_fil_filter(Answering(fil, answer));
        });
    };
    EXPECT_EQ(in_street(1, 0), "1: 1 2; 3: 4;");
    EXPECT_EQ(in_street(1, 1), "1: 2; 3: 4;");
    EXPECT_EQ(in_street(1, 2), "3: 4;");
    EXPECT_EQ(in_street(2, 3), "1: 1;");
    EXPECT_EQ(in_street(1, -1), "");
}

TEST_F(Organisations, ABranchFoundInAnAreaHasThePointOfItsFirstAddress) {
    Index("addrelem_to_fil").add(5, 1);
    const auto search = Get<tbl_org>().open_list_by_params();
    search->add_spatial_filter(Strip(30, 30));
    std::vector<fil_list_item> fils;
    search->run([&](const org_list_item* item) {
        fils.insert(fils.end(), item->fils.begin(), item->fils.end());
        return true;
    });
    EXPECT_EQ(fils,
              (std::vector<fil_list_item>{{1, false, false, true, 10, 5, 10}, {3, false, false, true, 30, 5, 30}}));
}

TEST_F(Organisations, AMissingLinkTableHoldsNoRubrics) {
    const auto by_rubric = [](Search& search) { search.set_rubric(7); };
    Index("rub_to_org").add(7, 1);
    Index("rub_to_org").add(7, 3);
    EXPECT_EQ(Found(by_rubric), "");
    Table("fil_rub").add_row({{"fil", 4}, {"rub", 7}});
    EXPECT_EQ(Found(by_rubric), "3: 4;");
    Table("org_rub").add_row({{"org", 1}, {"rub", 7}});
    Index("org_to_alwaysshowfil").add(3, 3);
    Index("org_to_alwaysshowfil").add(4, 5);
    EXPECT_EQ(Found(by_rubric), "1: 1 2; 3: (3) 4;");
}

TEST_F(Organisations, WhatTheFileCannotServeIsIgnored) {
    EXPECT_EQ(Found([](Search& search) {
                  EXPECT_FALSE(search.can_filter_advertisers() || search.can_filter_by_district());
                  search.set_advertisers_only();
              }),
              kAll);
    content.tables.tables.erase("fil");
    EXPECT_EQ(Found([](Search& search) {
                  EXPECT_FALSE(search.can_filter_by_street() || search.can_filter_by_phone());
                  search.set_street(1);
                  search.set_name(L"КА");
              }),
              "1:; 3:; 4:;");
}

TEST_F(Organisations, OlderFilesAreSearchedByTheirOwnContacts) {
    Table("fil_phone").add_row({{"fil", 2}, {"phone", L"(812) 1234567"}});
    Table("fil_phone").add_row({{"fil", 3}, {"phone", L"2345"}});
    Table("fil").set(3, {"mailto", L"kafe@example"});
    EXPECT_EQ(Found([](Search& s) { s.set_phone(L"2345"); }), "1: 2; 3: 3;");
    EXPECT_EQ(Found([](Search& s) { s.set_phone(L"45-6"); }), "1: 2;");
    EXPECT_EQ(Found([](Search& s) { s.set_eaddr(L"EXAMPLE"); }), "3: 3;");
    Table("fil").set(1, {"http", L"apteka.example"});
    EXPECT_EQ(Found([](Search& s) { s.set_eaddr(L"example"); }), "1: 1; 3: 3;");
}

TEST_F(Organisations, RecordsCarryTheAdvertsOfTheListedRubricOrElseTheirOwn) {
    for (const named_cell& cell : std::vector<named_cell>{
             {"ad_file", 3}, {"ad_listpos", 8}, {"ad_microcomment", L"Даром"}, {"ad_microcomment_warning", 6}})
        Table("org").set(1, cell);
    Table("org").set(2, {"ad_microcomment_warning", 6});
    Table("fil").set(4, {"ad_comment", L"Открылись"});
    Table("org_adprop").add_row({{"rub", 7}, {"org", 3}, {"ad_listpos", 9}, {"ad_microcomment", L"Дёшево"}});
    for (const int org : {1, 3, 4})
        Table("org_rub").add_row({{"org", org}, {"rub", 7}});

    using Advert = std::tuple<std::uint32_t, std::uint32_t, std::wstring, std::uint32_t>;
    std::vector<Advert> seen;
    const auto note = [&](const org_list_item* item) {
        seen.emplace_back(item->ad_kind, item->listpos, item->microcomment ? item->microcomment : L"-",
                          item->microcomment_warning);
        return true;
    };
    const auto search = Get<tbl_org>().open_list_by_params();
    search->run(note);
    EXPECT_EQ(seen, (std::vector<Advert>{{1, 8, L"Даром", 6}, {0, 0, L"-", 0}, {2, 0, L"-", 0}, {0, 0, L"-", 0}}));
    seen.clear();
    search->set_rubric(7);
    search->run(note);
    EXPECT_EQ(seen, (std::vector<Advert>{{1, 0, L"-", 0}, {2, 9, L"Дёшево", 0}, {0, 0, L"-", 0}}));
}

TEST_F(Organisations, ALongListKeepsEveryAdvert) {
    const std::vector<named_cell> adverts = {
        {"adv", true},     {"ad_level", 1},  {"ad_file", 1},           {"ad_discount_file", 1},  {"ad_comment", L"!"},
        {"ad_listpos", 1}, {"ad_banner", 1}, {"ad_banner_warning", 1}, {"ad_microcomment", L"!"}};
    std::vector<std::uint32_t> advertisers, found;
    for (const named_cell& advert : adverts) {
        for (int i = 0; i < 200; ++i)
            Table("org").add_row({{"ad_discount_article", L""}});
        advertisers.push_back(Table("org").add_row({advert}));
    }
    advertisers.push_back(Table("org").add_row({}));
    Table("fil").add_row({{"org", advertisers.back()}, {"ad_comment", L"!"}});

    Get<tbl_org>().open_list_by_params()->run([&](const org_list_item* item) {
        if (item->adv || item->ad_level || item->has_discount || item->ad_kind || item->listpos || item->banner ||
            item->banner_warning || item->microcomment)
            found.push_back(item->org);
        return true;
    });
    EXPECT_EQ(found, advertisers);
}

TEST_F(Organisations, SingleRecordsAndTheFirstPageHaveAllBranches) {
    Index("org_to_alwaysshowfil").add(3, 4);
    Table("org").set(3, {"ad_listpos", 5});
    Table("org").set(1, {"ad_listpos", 2});
    for (const int org : {4, 1, 3, 99, 1})
        Table("org_firstpage").add_row({{"org", org}});
    std::vector<fil_list_item> fils;
    const auto note = [&](const org_list_item* item) {
        fils.insert(fils.end(), item->fils.begin(), item->fils.end());
        return true;
    };
    EXPECT_EQ(Get<tbl_org>().list_org(note, 0) + Get<tbl_org>().list_org(note, 5), 0U);
    EXPECT_EQ(Get<tbl_org>().list_org(note, 3), 1U);
    EXPECT_EQ(fils, (std::vector<fil_list_item>{{3, false, false, true, 30, 5, 30}, {4, true}}));

    fils.clear();
    EXPECT_EQ(Get<tbl_org>().list_first_page(note), 4U);
    EXPECT_TRUE(std::ranges::equal(fils, std::vector{3U, 4U, 1U, 2U, 1U, 2U, 5U}, {}, &fil_list_item::fil));
}

TEST_F(Organisations, ArticlesNeedBothTheirColumns) {
    Table("org").set(1, {"ad_file", 3});
    Table("org").set(2, {"ad_file", 4});
    Table("org").set(2, {"ad_article", L"bank.html"});
    Table("org").set(2, {"ad_discount_file", 5});
    EXPECT_EQ(Get<tbl_org>().get_ad(1), nullptr);
    EXPECT_EQ(*Get<tbl_org>().get_ad(2), (advert_article{4, L"bank.html"}));
    EXPECT_EQ(*Get<tbl_org>().get_discount(2), advert_article());
    Table("org").set(2, {"ad_discount_article", L"sale.html"});
    Reopen();
    EXPECT_EQ(*Get<tbl_org>().get_discount(2), (advert_article{5, L"sale.html"}));
}

TEST_F(Organisations, ABranchCardFollowsItsMoves) {
    Table("address_elem").set(2, {"priority", 1});
    Table("fil").set(1, {"wrk_time_comment", L"без выходных"});
    const auto card = Get<tbl_fil>().open_query_cardscan();
    ASSERT_TRUE(card->find(1));
    EXPECT_EQ(card->map_x(), 10);
    EXPECT_TRUE(card->real_fil());
    EXPECT_EQ(card->wrk_time_comment(), nullptr);
    ASSERT_TRUE(card->next());
    EXPECT_EQ(card->addresses().front().row, 4U);
    EXPECT_FALSE(card->next() || card->find(2));
    ASSERT_TRUE(card->go_to(3));
    EXPECT_FALSE(card->next());
    for (const std::uint32_t fil : {4, 5})
        EXPECT_TRUE(card->go_to(fil) && card->map_oid() == 0 && !card->has_map_point());
    EXPECT_TRUE(card->addresses().empty());
}

} // namespace
} // namespace VeskData
