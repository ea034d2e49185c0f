#include "routing/car/testing/DrawnTown.h"
#include "testing/ErrorOf.h"

#include <gtest/gtest.h>

namespace VeskRouting {
namespace {

constexpr const char* kTown = R"(
A---B---C---D
    |   |
    E---F
    |   |
    G---H   X-Y
)";
constexpr tagGeoPoint kFarAway{0, 900000};

TEST(CarRoutingEngine, NeedsRoadsAndATransportType) {
    DrawnTown town(kTown);
    town.Content().tables.tables.clear();
    EXPECT_EQ(Testing::ErrorOf([&] { CarRoutingEngine(kYAxisUp, town.File(), nullptr); }),
              "routing dataset [UMLRROAD] not found");
    EXPECT_TRUE(town.Schema().Edges().empty());
    EXPECT_FALSE(town.Router().GetWorkingNetwork());
    EXPECT_EQ(town.Drive("AB", "CD"), "no route");
    EXPECT_FALSE(town.Router().MoveRoutePoint(town.At("EF"), 1));
}

TEST(CarRoutingEngine, CalculatesOnlyAfterAChange) {
    DrawnTown town(kTown);
    CarRoutingEngine& router = town.Router();
    EXPECT_FALSE(router.Calculate());
    EXPECT_FALSE(router.GetRoute());

    EXPECT_EQ(town.Drive({town.At("AB"), town.At("EF"), town.At("CD")}), "AB BE EF EF FC CD");
    const DirectionsPtr first = router.GetRoute();
    router.SetMetric(kMetricLength);
    router.SetTransportType(5);
    EXPECT_TRUE(router.Calculate());
    EXPECT_EQ(router.GetRoute(), first);
    EXPECT_EQ(router.GetWorkingNetwork()->GetSolveData()->GetTransportType(), 0);
}

TEST(CarRoutingEngine, MayBeUsedOrEndWhileItPrepares) {
    for (int round = 0; round < 100; ++round) {
        DrawnTown town(kTown);
        for (const Metric metric : {kMetricLength, kMetricTime, kMetricTime})
            town.Router().Prepare(metric, 0);
        town.Router().Prepare(kMetricTime, 5);
        if (round % 2 == 0) {
            ASSERT_EQ(town.Drive("AB", "CD"), "AB BC CD");
        }
    }
}

TEST(CarRoutingEngine, KeepsAPointFarFromAnyRoadUnlinked) {
    DrawnTown town(kTown);
    town.Drive("AB", "CD");
    EXPECT_EQ(town.Drive({town.At("AB"), kFarAway}), "no route");
    EXPECT_EQ(town.Driven(), "AB BC CD");
    EXPECT_TRUE(town.errors.empty());

    town.Router().BuildStopsOnlyRoute();
    ASSERT_EQ(town.Directions(), "stop, stop");
    const DirectionItemPtr finish = town.Router().GetRoute()->GetItem(1);
    EXPECT_EQ(finish->GetName(), L"finish");
    EXPECT_EQ(finish->GetGeometry().GetPart(0).GetPoints().front(), kFarAway);
}

TEST(CarRoutingEngine, MovesRoutePoints) {
    DrawnTown town(kTown);
    town.Drive("AB", "CD");
    EXPECT_FALSE(town.Router().MoveRoutePoint(town.At("EF"), 9));
    EXPECT_EQ(town.Router().MoveRoutePoint(town.At("EF"), 2)->GetEdge(true), town.Index("EF"));
    EXPECT_EQ(town.Driven(), "AB BE EF");
    EXPECT_EQ(town.Router().MoveRoutePoint(kFarAway, 2)->GetLinkId(), kNoRoad);
    EXPECT_EQ(town.Directions(), "stop, stop");
}

TEST(CarRoutingEngine, TriesViaPointsAndTakesThemBack) {
    DrawnTown town(kTown);
    CarRoutingEngine& router = town.Router();
    town.Drive("AB", "CD");

    EXPECT_TRUE(router.AddPriority(town.At("EF"), {}, false));
    EXPECT_EQ(town.Driven(), "AB BE EF EF FC CD");
    EXPECT_TRUE(router.GetAllPriorities().empty());
    EXPECT_FALSE(router.AddPriority(kFarAway, {}, true));
    EXPECT_EQ(town.Driven(), "AB BC CD");
    EXPECT_FALSE(router.MovePriority(town.At("GH"), {}, true));

    const LinkedPoints kept{router.AddPriority(town.At("EF"), {}, true)};
    EXPECT_TRUE(router.MovePriority(town.At("GH"), {}, false));
    EXPECT_EQ(town.Driven(), "AB BE EG GH GH HF FC CD");
    EXPECT_FALSE(router.MovePriority(town.At("XY"), {}, true));
    EXPECT_FALSE(router.AddPriority(town.At("XY"), {0, 1}, true));
    EXPECT_EQ(town.Driven(), "AB BE EF EF FC CD");
    router.GetPriorities(true)->Clear();
    EXPECT_EQ(router.GetAllPriorities(), kept);

    router.ClearPriorities();
    EXPECT_TRUE(router.Calculate());
    EXPECT_EQ(town.Driven(), "AB BC CD");
}

// Where nobody can answer a message box, its text goes to the standard error stream.
TEST(CarRoutingEngine, ShowsAnErrorAndKeepsTheOldDirections) {
    DrawnTown town(kTown);
    town.Set("CD", {"component_idx", 1});
    CarRoutingEngine router(kYAxisUp, town.File(), town.Layer());
    router.SetStartPoint(town.At("AB"), {}, 1);
    router.SetFinishPoint(town.At("BC"), {}, 2);
    ASSERT_TRUE(router.Calculate());
    const DirectionsPtr old = router.GetRoute();

    router.SetFinishPoint(town.At("CD"), {}, 2);
    testing::internal::CaptureStderr();
    EXPECT_FALSE(router.Calculate());
    EXPECT_NE(testing::internal::GetCapturedStderr().find("There is no geometry in the segment"), std::string::npos);
    EXPECT_EQ(router.GetRoute(), old);
}

} // namespace
} // namespace VeskRouting
