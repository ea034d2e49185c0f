#include "core/text/RussianCase.h"
#include "data/query/i_filter_spatial.h"
#include "data/query/qit_table_idxfilter.h"
#include "data/testing/TestCity.h"

#include <gtest/gtest.h>

#include <climits>
#include <random>

namespace VeskData {
namespace {

using Rows = std::vector<std::uint32_t>;

Rows Remaining(qit_table_scan& scan, bool found) {
    Rows rows;
    for (; found; found = scan.next())
        rows.push_back(scan.row());
    return rows;
}

/// Few letters, so that short texts recur; "0" and "а", "Q" and "ё" have the same low byte.
std::wstring RandomText(std::mt19937& random, std::size_t length) {
    constexpr std::wstring_view kLetters = L"аАбБёЁ0Qq ";
    std::wstring text;
    while (text.size() < length)
        text += kLetters[random() % kLetters.size()];
    return text;
}

struct RecordingFilter {
    std::uint32_t test(std::uint32_t row) const {
        asked.push_back(row);
        return answer;
    }

    Rows& asked;
    std::uint32_t answer;
};

class Iterators : public testing::Test {
protected:
    Iterators() {
        for (const int route : {2, 2, 2, 5, 9, 9})
            m_city.Table("ctr_route_trip")
                .add_row({{"route", route}, {"type", m_city.Table("ctr_route_trip").row_count() % 2}});
        m_trips = m_city.Tables().open<table_base>("ctr_route_trip");
    }

    TestCity m_city;
    std::unique_ptr<table_base> m_trips;
};

TEST_F(Iterators, ScanCoversExactlyTheRowsOfItsColumns) {
    qit_table_scan scan(*m_trips);
    number_field& route = scan.add_number("route");
    text_field& absent = scan.add_text("name");
    EXPECT_FALSE(scan.seek(0));
    EXPECT_EQ(Remaining(scan, scan.first()), (Rows{1, 2, 3, 4, 5, 6}));
    ASSERT_TRUE(scan.seek(4));
    EXPECT_FALSE(scan.skip(0xFFFFFFFE));
    EXPECT_EQ(route.value(), 5U);
    EXPECT_EQ(absent.value(), L"");
    EXPECT_THROW(scan.add_flag("route"), std::logic_error);
}

TEST_F(Iterators, FailingGroupIsPassedInOneStep) {
    qit_table_filter scan(*m_trips);
    Rows asked;
    scan.add_free_filter(RecordingFilter{asked, 0});
    scan.add_filter(scan.add_number("route"), srv_filter_eq_val{9});
    ASSERT_TRUE(scan.first());
    EXPECT_EQ(asked, (Rows{1, 4, 5}));

    scan.add_free_filter(RecordingFilter{asked, kNoMoreRows - 1});
    EXPECT_FALSE(scan.next());
    EXPECT_EQ(scan.row(), 5U);
}

TEST_F(Iterators, IndexFilterCoversOneKeyOrOneRow) {
    qit_table_idxfilter scan(*m_trips, "route");
    EXPECT_EQ(Remaining(scan, scan.seek_key(9)), (Rows{5, 6}));
    EXPECT_EQ(Remaining(scan, scan.seek_key(2)), (Rows{1, 2, 3}));
    EXPECT_EQ(Remaining(scan, scan.seek(2)), Rows{2});
    for (const std::uint32_t absent : {0, 1, 3, 10})
        EXPECT_FALSE(scan.seek_key(absent)) << absent;

    scan.add_filter(scan.add_number("type"), srv_filter_flag());
    EXPECT_EQ(Remaining(scan, scan.seek_key(2)), Rows{2});
    EXPECT_FALSE(scan.seek(1));
    EXPECT_FALSE(qit_table_idxfilter(*m_trips).seek(1));
}

TEST_F(Iterators, IndexStartCoversAllLaterKeys) {
    qit_table_idxfilter scan(*m_trips);
    number_field& route = scan.add_idxstart("route");
    ASSERT_TRUE(scan.seek_key(3));
    EXPECT_EQ(route.value(), 5U);
    EXPECT_EQ(Remaining(scan, true), (Rows{4, 5, 6}));
    EXPECT_EQ(Remaining(scan, scan.seek(2)), Rows{2});
    EXPECT_FALSE(scan.seek_key(0));
    EXPECT_FALSE(scan.seek_key(10));
}

TEST(ForeignKeyScan, MovesTheReferencedIterator) {
    TestCity city;
    for (const wchar_t* name : {L"Еда", L"Спорт"})
        city.Table("rub1").add_row({{"name", name}});
    for (const int parent : {0, 2, 3})
        city.Table("rub2").add_row({{"rub1", parent}});
    const auto parentTable = city.Tables().open<table_base>("rub1");
    const auto childTable = city.Tables().open<table_base>("rub2");
    qit_table_scan parents(*parentTable);
    text_field& name = parents.add_text("name");
    qit_table_scan children(*childTable);
    const auto& parent = children.add_fk_scan("rub1", parents);

    for (const auto& [row, key] : {std::pair(2U, 2U), std::pair(1U, 0U), std::pair(3U, 0U)}) {
        ASSERT_TRUE(children.seek(row));
        EXPECT_EQ(parent.value(), key);
        EXPECT_EQ(name.value(), L"Спорт");
    }
}

TEST(SubstringFilter, FindsWhatAPlainLoopFinds) {
    std::mt19937 random(1);
    TestCity city;
    table_content& orgs = city.Table("org");
    std::wstring comment;
    for (int row = 1; row <= 1500; ++row) {
        comment = random() % 4 == 0 ? RandomText(random, random() % 20) : comment;
        const std::wstring name = RandomText(random, random() % (row % 100 == 0 ? 500 : 20));
        orgs.add_row({{"name", name}, {"ad_comment", comment}, {"adv", random() % 9 == 0}});
    }
    const auto table = city.Tables().open<table_base>("org");

    for (int round = 0; round < 120; ++round) {
        const char* column = round % 2 ? "name" : "ad_comment";
        const bool onlyAdvertisers = round % 3 == 0;
        const std::wstring wanted = round < 2 ? orgs.text(1500, column) : RandomText(random, random() % 8);
        Rows expected;
        for (std::uint32_t row = 1; row <= orgs.row_count(); ++row)
            if (FindNoCase(orgs.text(row, column), wanted) >= 0 && (!onlyAdvertisers || orgs.number(row, "adv")))
                expected.push_back(row);

        qit_table_filter scan(*table);
        if (onlyAdvertisers)
            scan.add_filter(scan.add_flag("adv"), srv_filter_flag());
        scan.add_substring_filter(column, wanted);
        ASSERT_EQ(Remaining(scan, scan.first()), expected) << round;
    }
}

TEST(SpatialFilters, IncludeTheirBorders) {
    const auto rectangle = make_filter_spatial_rectangle(1, 2, 3, 4);
    EXPECT_EQ(rectangle->bounds(), (spatial_bounds{1, 3, 2, 4}));
    EXPECT_TRUE(rectangle->contains(3, 2));
    EXPECT_FALSE(rectangle->contains(4, 2));

    const auto circle = make_filter_spatial_circle(10, 20, 5);
    EXPECT_EQ(circle->bounds(), (spatial_bounds{5, 15, 15, 25}));
    EXPECT_TRUE(circle->contains(13, 16));
    EXPECT_FALSE(circle->contains(14, 16));
    EXPECT_TRUE(make_filter_spatial_circle(7, 7, 0)->contains(7, 7));
    EXPECT_TRUE(make_filter_spatial_circle(INT_MAX, 0, INT_MAX)->contains(0, 0));
}

} // namespace
} // namespace VeskData
