#include "routing/car/solver/DijkstraWaveSolver.h"

#include "routing/car/testing/DrawnTown.h"
#include "testing/ErrorOf.h"

#include <gtest/gtest.h>

namespace VeskRouting {
namespace {

constexpr const char* kTown = R"(
    G=======H
    !       !
A---B-------C---D
    |       |
    |       ^      X---Y
    E--->---F
)";

/// The items of the solver's own route.
std::string Solve(DrawnTown& town, const std::vector<tagGeoPoint>& stops, const std::vector<tagGeoPoint>& vias = {},
                  const ContinueCheck& check = {}) {
    CarRoutingEngine& router = town.Router();
    town.SetPoints(stops);
    for (std::size_t index = 0; index < vias.size(); ++index)
        router.GetPriorities(false)->InsertPriority({0, index}, router.LinkViaPoint(vias[index]));
    LinkedPoints points;
    router.CollectLinkedPoints(points);
    DijkstraWaveSolver solver(router.GetWorkingNetwork(), router.GetNetworkManager());
    const RoutePtr route = solver.Solve(points, router.GetPriorities(false).get(), check);
    if (!route)
        return "no route";
    const std::map<RouteItemKind, std::string> names{{kStopItem, "stop"}, {kPriorityItem, "via"}, {kUTurnItem, "turn"}};
    std::string items;
    for (int index = 0; index < route->GetCount(); ++index) {
        const auto segment = std::dynamic_pointer_cast<IRouteSegment>(route->GetItem(index));
        items += index == 0 ? "" : " ";
        items += segment ? town.NameOf(segment->GetEdgeIndex()) + ":" + std::to_string(segment->GetValue(kMetricTime))
                         : names.at(route->GetItem(index)->GetType());
    }
    return items;
}

TEST(Solver, FindsTheFastestOrTheShortestWay) {
    DrawnTown town(kTown);
    EXPECT_EQ(Solve(town, {town.At("AB"), town.At("CD", 0.25)}), "stop AB:20 BG:10 GH:40 HC:10 CD:10 stop");
    town.Router().SetMetric(kMetricLength);
    EXPECT_EQ(town.Drive("AB", "CD"), "AB BC CD");
    EXPECT_EQ(town.Router().GetRoute()->GetTotal(kMetricLength), 120000);
    EXPECT_EQ(town.Seconds(), 120);
}

TEST(Solver, ObeysTheRulesOfTheMoment) {
    DrawnTown town(kTown);
    const int nights = town.AddSchedule(LR"(<SCHEDULE><WEEKDAY Start="23"/><WEEKDAY Finish="4:59"/></SCHEDULE>)");
    town.Limit("BC", 0, nights, DrawnTown::kLorry);
    town.Limit("GH", 0, nights);
    town.Ban("ABA");
    town.Ban("ABG", 0, DrawnTown::kLorry);
    const std::tuple<const char*, int, const char*> cases[] = {
        {"2011-11-28 22:59", DrawnTown::kCar, "AB BG GH HC CD"},
        {"2011-11-28 23:00", DrawnTown::kCar, "AB BC CD"},
        {"2011-11-28 12:00", DrawnTown::kLorry, "AB BC CD"},
        {"2011-11-28 04:00", DrawnTown::kLorry, "AB BE EF FC CD"},
    };
    for (const auto& [time, vehicle, edges] : cases) {
        town.Router().SetDepartureTime(LocalTime(time));
        town.Router().SetTransportType(vehicle - 1);
        EXPECT_EQ(town.Drive("AB", "CD"), edges) << time << ' ' << vehicle;
    }
}

TEST(Solver, CrossesAJunctionTwiceToGetRoundAForbiddenTurn) {
    DrawnTown town(kTown);
    town.Ban("ABE");
    town.Ban("BGB");
    EXPECT_EQ(town.Drive("AB", "EF"), "AB BG GH HG GB BE EF");
}

TEST(Solver, FindsNoWayToAnIslandOrThroughAClosure) {
    DrawnTown town(kTown);
    town.Limit("BE", 0);
    EXPECT_EQ(town.Drive("AB", "XY"), "no route");
    EXPECT_EQ(town.Drive("XY", "AB"), "no route");
    EXPECT_EQ(town.Drive("AB", "EF"), "no route");
    EXPECT_EQ(Solve(town, {town.At("AB"), town.At("CD"), town.At("XY")}), "no route");
    EXPECT_EQ(town.Drive({town.At("XY", 0.25), town.At("XY", 0.75)}), "XY");
    EXPECT_TRUE(town.errors.empty());
}

TEST(Solver, JoinsTwoPointsOfOneRoad) {
    DrawnTown town(kTown);
    EXPECT_EQ(Solve(town, {town.At("BC", 0.25), town.At("BC", 0.75)}), "stop BC:40 stop");
    EXPECT_EQ(Solve(town, {town.At("BC", 0.25), town.At("BC", 0.25)}), "stop BC:0 stop");
    EXPECT_EQ(Solve(town, {town.At("BC", 0.25), town.At("CB", 0.25)}), "stop BC:40 turn stop");
    EXPECT_EQ(Solve(town, {town.At("BC", 0.75), town.At("BC", 0.5)}), "stop turn CB:20 turn stop");
    EXPECT_EQ(Solve(town, {town.At("EF", 0.75), town.At("EF", 0.25)}),
              "stop EF:20 FC:30 CH:10 HG:40 GB:10 BE:30 EF:20 stop");
}

TEST(Solver, TurnsRoundAtPoints) {
    DrawnTown town(kTown);
    EXPECT_EQ(Solve(town, {town.At("BA"), town.At("GB")}), "stop turn AB:20 BG:5 turn stop");
    EXPECT_EQ(Solve(town, {town.At("AB"), town.At("BG")}, {town.At("BC", 0.25)}),
              "stop AB:20 BC:20 via turn CB:20 BG:5 stop");
    EXPECT_EQ(Solve(town, {town.At("AB"), town.At("CD")}, {town.At("EF", 0.25), town.At("EF", 0.5)}),
              "stop AB:20 BE:30 EF:20 via EF:20 via EF:40 FC:30 CD:20 stop");
}

TEST(Solver, DoesNotSetOffDownAClosedRoad) {
    DrawnTown town(kTown);
    town.Limit("CB", 0);
    EXPECT_EQ(Solve(town, {town.At("BC"), town.At("BA")}), "stop BC:40 CH:10 HG:40 GB:10 BA:20 stop");
    EXPECT_EQ(town.Drive({town.At("BC", 0.75), town.At("BC", 0.25)}), "BC CH HG GB BC");
    EXPECT_EQ(Solve(town, {town.At("AB"), town.At("BA")}, {town.At("BC")}),
              "stop AB:20 BC:40 via BC:40 CH:10 HG:40 GB:10 BA:20 stop");
}

// Without `turn_to` nobody turns round at a point, so the dearer way to the via point may be the better one.
TEST(Solver, CarriesTheDirectionThroughAViaPoint) {
    DrawnTown town(kTown);
    town.Table("route_edge").column("turn_to").set_stored(false);
    town.Limit("BC", 9);
    EXPECT_EQ(Solve(town, {town.At("AB"), town.At("BA")}, {town.At("BC", 0.25)}),
              "stop AB:20 BG:10 GH:40 HC:10 CB:60 via CB:20 BA:20 stop");
}

// Each short edge is rounded down by almost half a second, which takes the lower way below any straight-line estimate.
TEST(Solver, KeepsAWayThatIsCheapestOnlyByRounding) {
    DrawnTown town(R"(
S-A---------B-T
  |         |
  C-D-E-F-G-H
)");
    town.Limit("AB", 3600);
    for (const char* edge : {"AC", "CD", "DE", "EF", "FG", "GH", "HB"})
        town.Limit(edge, 1500);
    EXPECT_EQ(town.Drive("SA", "BT"), "SA AC CD DE EF FG GH HB BT");
    EXPECT_EQ(town.Seconds(), 20);
}

TEST(Solver, AmongEqualWaysTakesTheOneQueuedFirst) {
    DrawnTown town(R"(
S-A-B-C
  | | |
  D-E-F
  | | |
  G-H-I-T
)");
    // Again and again, since every search sharpens the estimates of the next.
    for (int search = 0; search < 10; ++search)
        EXPECT_EQ(town.Drive("SA", "IT"), "SA AB BC CF FI IT");
}

TEST(Solver, StopsWhenItIsTold) {
    DrawnTown town(kTown);
    const auto never = [] { return false; };
    EXPECT_EQ(Solve(town, {town.At("AB"), town.At("CD")}, {}, never), "no route");
    EXPECT_EQ(Solve(town, {town.At("AB", 0.25), town.At("AB")}, {}, never), "stop AB:10 stop");
    int steps = 0;
    EXPECT_EQ(Solve(town, {town.At("EF"), town.At("FC")}, {}, [&] { return ++steps == 1; }), "stop EF:40 FC:15 stop");
}

TEST(Solver, NeedsANetworkOnlyForALeg) {
    DrawnTown town(kTown);
    const LinkedPointPtr point = town.Router().LinkPoint(town.At("AB"), 1);
    DijkstraWaveSolver solver(nullptr, town.Router().GetNetworkManager());
    EXPECT_EQ(solver.Solve({point})->GetCount(), 1);
    EXPECT_EQ(Testing::ErrorOf([&] { solver.Solve({point, point}); }), "Network is NULL ");
}

} // namespace
} // namespace VeskRouting
