#include "routing/car/directions/TurnSectorTable.h"
#include "routing/car/testing/DrawnTown.h"

#include <gtest/gtest.h>

namespace VeskRouting {
namespace {

using Trips = std::initializer_list<std::tuple<const char*, const char*, const char*>>;

/// The directions between the first stop and the last.
void ExpectDirections(DrawnTown& town, Trips trips) {
    for (const auto& [from, to, directions] : trips) {
        ASSERT_NE(town.Drive(from, to), "no route") << from << " to " << to;
        EXPECT_EQ(town.Directions(), std::string("stop, ") + directions + ", stop") << town.Driven();
    }
}

TEST(DirectionGeometry, MeasuresAngles) {
    for (const auto& [x, y, angle] :
         {std::tuple{1, 0, 90}, {-1, 0, 270}, {0, -1, 180}, {0, 1, 0}, {0, 0, 90}, {-1, 999, 360}})
        EXPECT_EQ(Azimuth({}, {x, y}), angle);
    for (const auto& [angle, compass] :
         {std::pair{21, kNorth}, {22, kNorthEast}, {157, kSouthEast}, {338, kNorthWest}, {339, kNorth}, {-90, kWest}})
        EXPECT_EQ(CompassSector(angle), compass);

    const std::vector<tagGeoPoint> line{{0, 0}, {100, 0}, {100, 2000}};
    EXPECT_EQ(PointAlong(line, 500, true), (tagGeoPoint{100, 400}));
    EXPECT_EQ(PointAlong(line, 500, false), (tagGeoPoint{100, 0}));
    EXPECT_EQ(PointAlong(line, 5000, false), (tagGeoPoint{0, 0}));
}

TEST(TurnCode, LeansAwayFromOtherRoadsNearABorder) {
    using CodeGeneration::TurnChoice;
    const std::tuple<int, std::vector<int>, TurnChoice> cases[] = {
        {90, {0, 180, 270}, {kTurnRight, false}}, {45, {79}, {kBearRight, true}},
        {12, {180}, {kBearRight, false}},         {12, {45}, {kStraightOn, false}},
        {12, {45, 355}, {kBearRight, true}},      {351, {5}, {kBearLeft, false}},
        {8, {355}, {kBearRight, false}},          {275, {235}, {kBearLeft, false}},
        {200, {180}, {kSharpLeft, false}},        {175, {180}, {kUTurn, true}},
    };
    for (const auto& [angle, others, choice] : cases)
        EXPECT_EQ(CodeGeneration::TurnCode(angle, others), choice) << angle;
}

TEST(Directions, NameTheTurnsWhicheverWayTheMapPoints) {
    for (const int yAxis : {kYAxisUp, 4}) {
        DrawnTown town(R"(
  G N H
   \|/
W---X---E
    |
    S
)",
                       yAxis);
        ExpectDirections(town, {{"WX", "XE", "begin east"},
                                {"WX", "XS", "begin east, cross right"},
                                {"SX", "XW", "begin north, cross left"},
                                {"SX", "XH", "begin north, cross bear-right"},
                                {"WX", "XG", "begin east, cross sharp-left"},
                                {"HX", "XN", "begin south-west, cross sharp-right"}});
    }
}

TEST(Directions, CoverTheStretchAfterEachInstruction) {
    DrawnTown town(R"(
A---B---C---D
    |   |
    E   F
        |
        G
)");
    town.Drive("AB", "FG");
    const DirectionsPtr directions = town.Router().GetRoute();
    ASSERT_EQ(town.Directions(), "stop, begin east, cross right, stop");
    EXPECT_EQ(directions->GetItem(0)->GetName() + directions->GetItem(3)->GetName(), L"startfinish");
    EXPECT_EQ(directions->GetItem(1)->GetTotal(kMetricLength), 60000);
    EXPECT_EQ(directions->GetItem(2)->GetTotal(kMetricTime), 30);
    EXPECT_EQ(directions->GetItem(2)->GetInstruction()->road.street, town.Schema().Edges()[town.Index("CF")].street);
    EXPECT_EQ(directions->GetItem(2)->GetGeometry().GetPart(0).GetPoints(),
              (std::vector<tagGeoPoint>{{80000, -10000}, {80000, -30000}, {80000, -40000}}));
    EXPECT_EQ(directions->GetDepartureTime().tm_hour, 12);
}

TEST(Directions, KeepSilentWhileTheMainRoadGoesOn) {
    DrawnTown town(R"(
A===B---C---D
    !   |
    E   F
)");
    town.Set("CD", {"street", 99});
    ExpectDirections(town, {{"AB", "BE", "begin east"},
                            {"AB", "BC", "begin east, cross straight"},
                            {"CB", "BA", "begin west"},
                            {"BC", "CD", "begin east, cross straight"}});
}

TEST(Directions, TakeLinkRoadsAsPartOfTheJunction) {
    DrawnTown town(R"(
        N
        |
A-<-----B-<-C
        |
D->-----E->-F
        |
        S
)");
    town.MakeLinks("BE");
    ExpectDirections(town, {{"DE", "BN", "begin east, cross left"},
                            {"SE", "BN", "begin north"},
                            {"DE", "BA", "begin east, cross u-turn ambiguous"}});
}

TEST(Directions, KeepSilentWhereARoadDivides) {
    for (const bool isBanned : {false, true}) {
        DrawnTown town(R"(
    C
    v
A---B
    v
    D
)");
        if (isBanned)
            town.Ban("ABA");
        ExpectDirections(town, {{"AB", "BD", isBanned ? "begin east" : "begin east, cross right"}});
    }
}

TEST(Directions, CountTheExitsOfARoundabout) {
    DrawnTown town(R"(
        N
        |
W-V---A<B<C
      v   ^
      D>E>F---G-H
        | |
        S T
)");
    town.MakeRoundabout("AB BC CF EF DE AD");
    town.MakeLinks("VA FG");
    town.Table("route_edge").column("turn_to").set_stored(false);
    town.Ban("WVW");
    town.Ban("NBN");
    town.Ban("SES");
    ExpectDirections(town, {{"SE", "FT", "begin north, circle 1"},
                            {"SE", "BN", "begin north, circle 2"},
                            {"NB", "GH", "begin south, circle 3"},
                            {"WV", "ES", "begin east, circle 1"},
                            {"NB", "EF", "begin south, stop-on-circle 2"},
                            {"SE", "ES", "begin north, full-circle"}});

    const std::tuple<tagGeoPoint, tagGeoPoint, const char*> corners[] = {
        {town.At("SE"), town.At("EF", 0.01), "stop, begin north, stop"},
        {town.At("SE"), town.At("FT", 0.01), "stop, begin north, circle 1, stop"},
        {town.At("SE"), town.At("CB", 0.01), "stop, begin north, stop-on-circle 1, stop"},
        {town.At("SE", 0.99), town.At("BN"), "stop, begin east, circle 2, stop"},
        {town.At("FG", 0.99), town.At("GH"), "stop, begin east, stop"},
    };
    for (const auto& [from, to, directions] : corners) {
        town.Drive({from, to});
        EXPECT_EQ(town.Directions(), directions) << town.Driven();
    }
}

TEST(Directions, SeeTwoCarriagewaysAsOneRoad) {
    for (const int street : {7, 8}) {
        DrawnTown town(R"(
W---<---A<B
        v ^
X--->---C>D
)");
        town.MakeRoundabout("AB BD CD AC");
        town.Set("XC", {"street", 7});
        town.Set("WA", {"street", street});
        ExpectDirections(town, {{"XC", "AW", street == 7 ? "begin east, full-circle" : "begin east, circle 1"}});
    }
}

TEST(Directions, PreferTheWordsOfTheCityFile) {
    DrawnTown town(R"(
A---B---C
    |
    D
)");
    auto& maneuvers = town.Table("route_maneuver_desc");
    maneuvers.add_row({{"route_edge_to", town.Row("BC")}, {"description", L"на мост"}});
    maneuvers.add_row(
        {{"route_edge_to", town.Row("BC")}, {"route_edge_from", town.Row("AB")}, {"description", L"прямо"}});
    ExpectDirections(town, {{"AB", "BC", "begin east, maneuver прямо"}, {"DB", "BC", "begin north, maneuver на мост"}});

    town.Router().AddPriority(town.At("BC", 0.25), {}, true);
    EXPECT_EQ(town.Directions(), "stop, begin north, maneuver на мост, stop");
}

TEST(Directions, TellWhereToTurnRound) {
    DrawnTown town("A---B---C");
    town.Drive({town.At("BA"), town.At("BC"), town.At("AB")});
    EXPECT_EQ(town.Directions(), "stop, begin east, stop, stop-u-turn, begin west, stop-u-turn, stop");

    town.SetPoints({town.At("AB"), town.At("BA")});
    town.Router().AddPriority(town.At("BC"), {}, true);
    EXPECT_EQ(town.Directions(), "stop, begin east, cross u-turn, stop");
}

// Beyond the end of a road there is no side of it, and so none to change to.
TEST(Directions, TurnNobodyRoundAtADeadEnd) {
    DrawnTown town(R"(
A---B---C
    |
    D
)");
    const std::vector<tagGeoPoint> vias{town.At("AB", 0.02), town.At("AB", 0.25), town.At("AB")};
    for (const tagGeoPoint end : {town.At("AB", -0.03), town.At("BA", 1.03)}) {
        for (std::size_t count = 0; count <= vias.size(); ++count) {
            town.SetPoints({end, town.At("BC")});
            for (std::size_t index = 0; index < count; ++index)
                ASSERT_TRUE(town.Router().AddPriority(vias[index], {0, index}, true));
            EXPECT_TRUE(town.Router().Calculate());
            EXPECT_EQ(town.Directions(), "stop, begin east, stop") << count << ": " << town.Driven();

            town.SetPoints({town.At("CB"), end});
            for (std::size_t index = 0; index < count; ++index)
                ASSERT_TRUE(town.Router().AddPriority(vias[index], {}, true));
            EXPECT_TRUE(town.Router().Calculate());
            EXPECT_EQ(town.Directions(), "stop, begin west, stop") << count << ": " << town.Driven();
        }
    }
}

// It is linked to one of the roads that meet there, whichever way leads on.
TEST(Directions, NameNoRoadOnlyBecauseAPlaceLiesBesideItsCorner) {
    DrawnTown town(R"(
    N
    |
W---X---E
    |
    S
)");
    const tagGeoPoint west = town.At("WX"), east = town.At("XE"), home = town.At("XW");
    for (const double fraction : {0.0, 0.01}) {
        const tagGeoPoint corner = town.At("XN", fraction), across = town.At("NX", 1 - fraction);
        for (const tagGeoPoint place : {corner, across}) {
            const std::pair<std::vector<tagGeoPoint>, const char*> trips[] = {
                {{place, east}, "stop, begin east, stop"},
                {{west, place}, "stop, begin east, stop"},
                {{west, place, east}, "stop, begin east, stop, begin east, stop"},
                {{west, place, home}, "stop, begin east, stop, stop-u-turn, begin west, stop"},
                {{west, place, town.At("XN")}, "stop, begin east, stop, begin north, stop"},
                {{corner, across, east}, "stop, stop, begin east, stop"},
                {{place, town.At("XS", 0.01)}, "stop, stop"},
                {{west, town.At("XW", 0.01), east},
                 "stop, begin east, stop-u-turn, stop, stop-u-turn, begin east, stop"},
            };
            for (const auto& [points, directions] : trips) {
                ASSERT_NE(town.Drive(points), "no route");
                EXPECT_EQ(town.Directions(), directions) << fraction << ": " << town.Driven();
            }

            town.SetPoints({west, east});
            ASSERT_TRUE(town.Router().AddPriority(place, {}, true));
            EXPECT_EQ(town.Directions(), "stop, begin east, stop") << fraction << ": " << town.Driven();
        }
    }
}

TEST(Directions, TellOnlyTheDistanceToTheHouseAcrossTheStreet) {
    DrawnTown town("A---B---C");
    const tagGeoPoint house = town.At("AB"), across = town.At("BA", 0.495);
    town.Drive({house, across});
    EXPECT_EQ(town.Directions(), "stop, stop");
    EXPECT_EQ(town.Router().GetRoute()->GetTotal(kMetricLength), 200);
    town.Drive({town.At("AB", 0.1), house, across, town.At("BC")});
    EXPECT_EQ(town.Directions(), "stop, begin east, stop, stop, begin east, stop");
}

TEST(Directions, TurnNobodyRoundBetweenTwoCorners) {
    DrawnTown town("W---X-Y---E");
    town.Set("XY", {"length", 800});
    town.Drive({town.At("WX"), town.At("XY"), town.At("YE")});
    EXPECT_EQ(town.Directions(), "stop, begin east, stop, begin east, stop");
}

TEST(Directions, SayNothingBetweenTwoEqualPoints) {
    DrawnTown town("A---B---C");
    town.Drive({town.At("AB"), town.At("AB"), town.At("BC")});
    EXPECT_EQ(town.Directions(), "stop, stop, begin east, stop");
    town.Drive({town.At("CB"), town.At("BA"), town.At("BA")});
    EXPECT_EQ(town.Directions(), "stop, begin west, stop, stop");
    town.Drive({town.At("BA"), town.At("BA"), town.At("BC")});
    EXPECT_EQ(town.Directions(), "stop, stop, stop-u-turn, begin east, stop");
}

} // namespace
} // namespace VeskRouting
