#include "data/tables/roads/road_graph_tables.h"
#include "data/tables/roads/road_rule_tables.h"
#include "data/testing/TestCity.h"

#include <gtest/gtest.h>

namespace VeskData {
namespace {

using Numbers = std::vector<std::uint32_t>;

class Roads : public testing::Test, protected TestCity {
protected:
    Numbers SpeedsOf(std::uint32_t edge) {
        Reopen();
        const auto query = make_edge_speed_query(Tables());
        Numbers speeds;
        for (bool found = query->find(edge); found; found = query->next())
            speeds.push_back(query->speed());
        return speeds;
    }

    /// Makes the scan of a table that has one row, and stands on that row.
    template <class Table>
    auto OnlyRow() {
        auto scan = Get<Table>().make_query();
        EXPECT_TRUE(scan->first());
        EXPECT_FALSE(scan->next());
        return scan;
    }
};

TEST_F(Roads, EdgeScanReadsEachColumn) {
    Table("route_edge");
    EXPECT_FALSE(Get<tbl_route_edge>().open_query_scan_edges()->first());

    Table("route_edge")
        .add_row({{"map_oid", 1},
                  {"from", 2},
                  {"to", 3},
                  {"street", 4},
                  {"length", 5},
                  {"class", 6},
                  {"component_idx", 7},
                  {"start_geom", 8},
                  {"end_geom", 32767},
                  {"direct", true},
                  {"type", 9}});
    Reopen();
    const auto edge = Get<tbl_route_edge>().open_query_scan_edges();
    ASSERT_TRUE(edge->first());
    EXPECT_EQ((Numbers{edge->map_oid(), edge->from(), edge->to(), edge->street(), edge->length(), edge->edge_class(),
                       edge->component_idx(), edge->start_geom(), edge->end_geom(), edge->direct(), edge->type(),
                       edge->turn_to()}),
              (Numbers{1, 2, 3, 4, 5, 6, 7, 8, 32767, 1, 9, 0}));
    EXPECT_FALSE(edge->next());
}

TEST_F(Roads, RuleScansReadEachColumn) {
    Table("route_speed").add_row({{"speed", 60}, {"tr_type", 1}, {"time", 2}});
    Table("route_def_speed").add_row({{"class", 3}, {"tr_type", 1}, {"speed", 40}, {"time", 2}});
    Table("route_turn_restriction").add_row({{"from", 4}, {"to", 5}, {"tr_type", 1}, {"time", 2}});
    Table("route_time_table").add_row({{"data", L"<t/>"}});
    Table("route_edge_type").add_row({{"name", L"Кольцо"}, {"code", L"circle"}});
    Table("route_tr_type").add_row({{"name", L"Легковой"}, {"code", L"car"}});
    Table("route_road_class").add_row({{"name", L"Улица"}, {"code", L"street"}});

    const auto speed = OnlyRow<tbl_route_speed>();
    EXPECT_EQ((Numbers{speed->speed(), speed->tr_type(), speed->time()}), (Numbers{60, 1, 2}));
    const auto usual = OnlyRow<tbl_route_def_speed>();
    EXPECT_EQ((Numbers{usual->edge_class(), usual->tr_type(), usual->speed(), usual->time()}), (Numbers{3, 1, 40, 2}));
    const auto turn = OnlyRow<tbl_route_turn_restriction>();
    EXPECT_EQ((Numbers{turn->from(), turn->to(), turn->tr_type(), turn->time()}), (Numbers{4, 5, 1, 2}));
    EXPECT_STREQ(OnlyRow<tbl_route_time_table>()->data(), L"<t/>");
    EXPECT_EQ(OnlyRow<tbl_route_edge_type>()->code(), L"circle");

    const auto types = Get<tbl_route_tr_type>().open_query_scan_tr_types();
    ASSERT_TRUE(types->first());
    EXPECT_STREQ(types->code(), L"car");
    const auto classes = Get<tbl_route_road_class>().make_query();
    EXPECT_EQ(classes->code(1), L"street");
    EXPECT_EQ(classes->priority(1), 0U);
    EXPECT_STREQ(classes->name_text(2), L"");
}

TEST_F(Roads, ExactManeuverWinsOverTheGeneralOne) {
    table_content& maneuvers = Table("route_maneuver_desc");
    maneuvers.add_row({{"route_edge_to", 7}, {"route_edge_from", 0}, {"description", L"A"}});
    maneuvers.add_row({{"route_edge_to", 7}, {"route_edge_from", 3}, {"description", L"B"}});
    maneuvers.add_row({{"route_edge_to", 9}, {"route_edge_from", 5}, {"description", L"C"}});
    const auto query = Get<tbl_route_maneuver_desc>().make_query();
    EXPECT_EQ(query->description(3, 7), L"B");
    EXPECT_EQ(query->description(5, 7), L"A");
    EXPECT_EQ(query->description(2, 7), L"A");
    EXPECT_EQ(query->description(3, 8), L"");
    EXPECT_EQ(query->description(3, 9), L"");
}

TEST_F(Roads, EdgeSpeedsComeFromTheTableOrElseTheIndex) {
    Table("route_edge");
    for (const auto& [edge, speed] : {std::pair(2, 11), std::pair(2, 12), std::pair(3, 13)})
        Table("route_edge_speed").add_row({{"edge", edge}, {"speed", speed}});
    EXPECT_EQ(make_edge_speed_query(Tables()), nullptr);

    Index("routeedge_to_speed").add(2, 21);
    EXPECT_EQ(SpeedsOf(2), Numbers{21});

    Table("route_speed");
    EXPECT_EQ(SpeedsOf(2), (Numbers{11, 12}));
    EXPECT_EQ(SpeedsOf(1), Numbers());
}

} // namespace
} // namespace VeskData
