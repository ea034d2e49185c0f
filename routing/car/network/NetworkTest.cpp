#include "routing/car/network/WorkingNetwork.h"
#include "routing/car/testing/DrawnTown.h"
#include "testing/Damage.h"
#include "testing/ErrorOf.h"

#include <gtest/gtest.h>

namespace VeskRouting {
namespace {

constexpr const char* kTown = R"(
A-------B->-C
        |
        D
)";
constexpr const wchar_t* kMornings = LR"(<SCHEDULE><WEEKDAY Start="8" Finish="9:59"/></SCHEDULE>)";

NetworkPtr NetworkAt(DrawnTown& town, const char* time, int vehicle = DrawnTown::kCar) {
    return town.Router().GetNetworkManager().GetNetworkForSettings(
        CreateSolveData(kMetricTime, vehicle - 1, LocalTime(time)));
}

std::string Names(const DrawnTown& town, const EdgeIteratorPtr& edges) {
    std::string names;
    ForEachEdge(edges, [&](int index, const NetworkEdge&) { names += town.NameOf(index) + " "; });
    return names;
}

TEST(KeyIndex, SeparatesKeysThatShareABucket) {
    const std::vector<EdgeRestriction> records{{4}, {0}, {-4}, {4}};
    const KeyIndex index(records, &EdgeRestriction::edge);
    EXPECT_TRUE(std::ranges::equal(index.Find(4), std::array{0, 3}));
    EXPECT_TRUE(std::ranges::equal(index.Find(-4), std::array{2}));
    EXPECT_TRUE(index.Find(8).empty());
    EXPECT_TRUE(KeyIndex(std::vector<EdgeRestriction>(), &EdgeRestriction::edge).Find(0).empty());
}

TEST(NetworkSchema, ReadsEdges) {
    DrawnTown town(kTown);
    town.MakeRoundabout("BC");
    town.MakeLinks("BD");
    town.Table("route_edge").set(town.Row("AB"), {"end_geom", 16384});
    town.Table("route_edge").set(town.Row("DB"), {"component_idx", 1});
    town.Table("road_name");
    town.Content().tables.index("edge_to_road_name").add(town.Row("BC"), 7);
    const auto edge = [&](const char* name) { return town.Schema().Edges().at(town.Index(name)); };

    EXPECT_EQ(std::tuple(edge("AB").kind, edge("BC").kind, edge("BD").kind),
              std::tuple(kPlainEdge, kRoundaboutEdge, kLinkEdge));
    EXPECT_EQ(edge("AB").turn_to, town.Index("BA"));
    EXPECT_EQ(edge("BC").turn_to, kNoEdge);
    EXPECT_EQ(town.Schema().RoadNamesOf(town.Index("BC")), std::vector<std::uint32_t>{7});
    EXPECT_TRUE(town.Schema().RoadNamesOf(town.Index("BD")).empty());
    EXPECT_EQ(town.Schema().RoadClassPriorities(), (std::vector{0, 1, 2}));
}

TEST(NetworkSchema, KnowsTransportTypes) {
    DrawnTown town(kTown);
    for (const wchar_t* code : {L"", L"car", L""})
        town.Table("route_tr_type").add_row({{"code", code}});
    town.Limit("AB", 50);
    town.Limit("BA", 90, 0, DrawnTown::kLorry);
    const NetworkSchema& schema = town.Schema();

    EXPECT_EQ(schema.TransportTypeCode(2) + schema.TransportTypeCode(4), L"car1car2");
    EXPECT_EQ(schema.TransportTypeCode(-1) + schema.TransportTypeCode(5), L"");
    EXPECT_EQ(schema.FindTransportType(L"car"), 0);
    EXPECT_EQ(schema.FindTransportType(L"Car"), kNoTransportType);
    EXPECT_EQ(schema.FindTransportType(nullptr), kNoTransportType);
    EXPECT_EQ((std::array{schema.MaxSpeed(0), schema.MaxSpeed(1), schema.MaxSpeed(2), schema.MaxSpeed(5)}),
              (std::array{72, 90, 50, 0}));
}

TEST(NetworkDataset, WalksTheRoads) {
    DrawnTown town(kTown);
    const auto dataset = CreateNetworkDataset(town.Layer());
    auto& roads = dynamic_cast<IConstructNetworkHelper&>(*dataset);
    std::map<int, int> lengths;
    for (roads.CountFeatures(); roads.MoveNext();)
        lengths[roads.GetFeatureId()] = roads.GetLength();
    EXPECT_EQ(lengths, (std::map<int, int>{{1, 80000}, {2, 40000}, {3, 20000}}));

    town.Layer()->Release();
    jqMap::GeoRect extent;
    EXPECT_EQ(Testing::ErrorOf([&] { dataset->GetExtent(extent); }), "dataset was not opened");
    EXPECT_EQ(Testing::ErrorOf([] { CreateNetworkDataset(nullptr); }), "JQDataset == 0");
    EXPECT_EQ(Testing::ErrorOf([&] { NetworkManager(dataset, nullptr); }), "No data");
}

TEST(WorkingNetwork, TakesTheFirstSpeedThatApplies) {
    DrawnTown town(kTown);
    const int mornings = town.AddSchedule(kMornings);
    town.Limit("AB", 0, mornings, DrawnTown::kLorry);
    town.Limit("AB", 18, mornings);
    town.Limit("AB", 72, 0, DrawnTown::kCar);
    town.Set("BC", {"class", 3});
    town.Set("BD", {"class", 4});
    town.Table("route_def_speed").add_row({{"class", 3}, {"tr_type", 0}, {"speed", 90}});
    town.Table("route_def_speed").add_row({{"class", 4}, {"tr_type", 1}, {"speed", 9}, {"time", mornings}});
    town.Table("route_def_speed").add_row({{"class", 4}, {"tr_type", 1}, {"speed", 70}});

    const std::tuple<const char*, const char*, int, int> cases[] = {
        {"AB", "2011-11-28 08:30", DrawnTown::kCar, 160},
        {"AB", "2011-11-28 12:00", DrawnTown::kCar, 40},
        {"AB", "2011-11-28 08:30", DrawnTown::kLorry, 0},
        {"AB", "2011-11-28 12:00", DrawnTown::kLorry, 80},
        {"BA", "2011-11-28 08:30", DrawnTown::kLorry, 80},
        {"BC", "2011-11-28 12:00", DrawnTown::kCar, 72},
        {"BC", "2011-11-28 12:00", 0, 16},
        {"BD", "2011-11-28 08:30", DrawnTown::kCar, 80},
        {"BD", "2011-11-28 12:00", DrawnTown::kCar, 10},
    };
    for (const auto& [edge, time, vehicle, seconds] : cases) {
        const NetworkPtr network = NetworkAt(town, time, vehicle);
        EXPECT_EQ(network->GetEdgeCost(town.Index(edge), kMetricTime), seconds)
            << edge << ' ' << time << ' ' << vehicle;
        EXPECT_EQ(network->IsEdgeUsable(town.Index(edge)), seconds != 0);
    }
}

TEST(WorkingNetwork, ListsTheEdgesOfANode) {
    DrawnTown town(kTown);
    town.Limit("BA", 0);
    town.Ban("ABC", town.AddSchedule(kMornings));
    town.Ban("ABD", 0, DrawnTown::kLorry);
    const NetworkPtr morning = NetworkAt(town, "2011-11-28 08:30");

    EXPECT_EQ(Names(town, morning->GetOutputEdges('B')), "BA BC BD ");
    EXPECT_EQ(Names(town, morning->GetIncomingEdges('B')), "AB DB ");
    EXPECT_EQ(Names(town, morning->GetOutputEdges('C')), "");
    EXPECT_EQ(Names(town, morning->GetOutputEdgesAfter('B', kNoEdge)), "BC BD ");
    EXPECT_EQ(Names(town, morning->GetOutputEdgesAfter('B', town.Index("AB"))), "BD ");
    EXPECT_EQ(
        Names(town, NetworkAt(town, "2011-11-28 12:00", DrawnTown::kLorry)->GetOutputEdgesAfter('B', town.Index("AB"))),
        "BC ");
    EXPECT_FALSE(morning->GetEdge(99).IsValid());
    EXPECT_EQ(morning->GetRoadClassPriority(2), 2);
    EXPECT_EQ(morning->GetRoadClassPriority(3) + morning->GetRoadClassPriority(-1), 0);
}

TEST(WorkingNetwork, TheTenLatestAreKept) {
    DrawnTown town(kTown);
    const auto atMinute = [&](int minute) {
        return NetworkAt(town, ("2011-11-28 12:" + std::to_string(minute)).c_str());
    };
    const NetworkPtr oldest = atMinute(10);
    for (int minute = 11; minute < 20; ++minute)
        atMinute(minute);
    EXPECT_EQ(atMinute(10), oldest);
    atMinute(20);
    EXPECT_NE(atMinute(10), oldest);
}

TEST(DamagedRoads, AnUnreadableTimeTableKeepsItsSlotAndIsReportedOnce) {
    DrawnTown town(kTown);
    town.Limit("AB", 0, town.AddSchedule(L"<SCHEDULE"));
    town.Limit("BC", 18, town.AddSchedule(L"<SCHEDULE/>"));
    EXPECT_EQ(town.Drive("AB", "BC"), "AB BC");
    EXPECT_EQ(town.Seconds(), 40 + 40);
    EXPECT_EQ(town.Drive("AB", "BD"), "AB BD");
    EXPECT_EQ(town.errors, std::vector<std::wstring>{L"error parsing time xml"});
}

TEST(DamagedRoads, RulesWithoutTheirTablesAreIgnored) {
    DrawnTown town(kTown);
    town.Content().tables.index("routeedge_to_speed").add(town.Row("AB"), 1);
    town.Ban("ABC", 1);
    EXPECT_EQ(town.Drive("AB", "BC"), "AB BC");
    EXPECT_EQ(town.Seconds(), 40 + 20);
}

TEST(DamagedRoads, GiveTheirError) {
    const std::pair<void (*)(DrawnTown&), const char*> cases[] = {
        {[](DrawnTown& town) {
             town.Set("BD", {"length", 0x80000000u});
         },
         "damaged road tables: impossible length"},
        {[](DrawnTown& town) { town.Ban("ABD", town.AddSchedule(kMornings) + 1); },
         "damaged road tables: a rule refers to a time table that does not exist"},
        {[](DrawnTown& town) {
             town.Limit("AB", 10);
             town.Table("route_edge_speed").set(1, {"speed", 2});
         },
         "damaged road tables: an edge refers to a speed that does not exist"},
        {[](DrawnTown& town) {
             town.Table("route_edge").set(town.Row("DB"), {"from", 'A'});
         },
         "Network ERROR"},
        {[](DrawnTown& town) {
             town.Set("BC", {"component_idx", 1});
         },
         "There is no geometry in the segment"},
    };
    for (const auto& [damage, error] : cases) {
        DrawnTown town(kTown);
        damage(town);
        town.Router().SetErrorHandler(
            [](const std::wstring& message) { throw std::runtime_error(WideToUtf8(message)); });
        EXPECT_EQ(Testing::ErrorOf([&] { town.Drive("AB", "BC"); }), error);
        EXPECT_EQ(Testing::ErrorOf([&] { town.Drive("AB", "BC"); }), error);
    }
}

TEST(DamagedRoads, NeverCrash) {
    DrawnTown town(R"(
A---B-<-C===D
|   v   ^   |
E---F->-G---H
)");
    town.MakeRoundabout("BC BF FG CG");
    town.MakeLinks("EF");
    town.Limit("AB", 10, town.AddSchedule(kMornings));
    town.Ban("ABA");
    town.Table("route_maneuver_desc").add_row({{"route_edge_to", town.Row("CD")}, {"description", L"мост"}});
    const std::string intact(Tesvil::as_text(encode_data_file(town.Content())));

    for (unsigned seed = 0; seed < Testing::DamageRounds(300); ++seed) {
        const std::string bytes = Testing::Damaged(intact, seed);
        const auto path = VeskData::ScratchDataFile({bytes.begin(), bytes.end()});
        Testing::ErrorOf([&] {
            VeskData::vesk_data_file file(path, false);
            CarRoutingEngine router(kYAxisUp, file, town.Layer());
            router.SetErrorHandler([](const std::wstring&) {});
            router.SetMetric(seed % 2 ? kMetricTime : kMetricLength);
            router.SetStartPoint(town.At("AE"), {}, 1);
            router.SetFinishPoint(town.At("DH"), {}, 2);
            router.UpdatePriorityStops();
            router.AddPriority(town.At("CD"), {}, true);
        });
    }
}

} // namespace
} // namespace VeskRouting
