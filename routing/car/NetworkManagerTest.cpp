#include "routing/car/testing/DrawnTown.h"

#include <gtest/gtest.h>

namespace VeskRouting {
namespace {

constexpr const char* kTown = R"(
A---B
v
C
)";

std::string EdgesOf(const DrawnTown& town, const LinkedPointPtr& point) {
    return point ? town.NameOf(point->GetEdge(true)) + " " + town.NameOf(point->GetEdge(false)) : "unlinked";
}

TEST(Linking, KeepsToTheSideOfTheRoad) {
    for (const int yAxis : {kYAxisUp, 4}) {
        DrawnTown town(kTown, yAxis);
        EXPECT_EQ(EdgesOf(town, town.Router().LinkPoint(town.At("AB"), 1)), "AB none");
        EXPECT_EQ(EdgesOf(town, town.Router().LinkPoint(town.At("BA"), 1)), "none BA");
        EXPECT_EQ(EdgesOf(town, town.Router().LinkPoint(town.At("CA"), 1)), "AC none");
        EXPECT_EQ(EdgesOf(town, town.Router().LinkViaPoint(town.At("BA"))), "AB BA");
    }
    DrawnTown town(kTown);
    town.Content().options->rotr = VeskData::traffic_side::left;
    EXPECT_EQ(EdgesOf(town, town.Router().LinkPoint(town.At("AB"), 1)), "none BA");
    EXPECT_EQ(EdgesOf(town, town.Router().LinkPoint({20000, -10000}, 1)), "AB none");
}

TEST(Linking, TellsWhereOnTheRoad) {
    DrawnTown town(kTown);
    const LinkedPointPtr point = town.Router().LinkPoint({10000, -10300}, 7);
    EXPECT_EQ(point->GetSourcePoint(), (tagGeoPoint{10000, -10300}));
    EXPECT_EQ(point->GetLinkPoint(), (tagGeoPoint{10000, -10000}));
    EXPECT_EQ(point->GetPosition(), 0.25);
    EXPECT_EQ(point->GetTag(), 7);
    tagGeoPoint onRoad{};
    EXPECT_TRUE(town.Router().FindNetworkPoint({10000, -10300}, onRoad));
    EXPECT_EQ(onRoad, point->GetLinkPoint());

    const auto bent = ProjectPointOnPart({110, 200}, {jqMap::kPartPolyline, {{0, 0}, {100, 0}, {100, 300}}}, kYAxisUp);
    EXPECT_EQ(std::tuple(bent->distance, bent->position, bent->side), std::tuple(10, 0.75, RoadSide::Right));
    EXPECT_FALSE(ProjectPointOnPart({}, {jqMap::kPartPolyline, {{5, 5}, {5, 5}}}, kYAxisUp));
}

TEST(Linking, ReachesAKilometreEvenInASmallTown) {
    const struct {
        int hundredsOfMetres; ///< the layer's width
        int reach;
    } cases[] = {{4, 204800}, {30, 153600}, {600, 192000}};
    for (const auto& [width, reach] : cases) {
        DrawnTown town("A" + std::string(width - 1, '-') + "B");
        EXPECT_TRUE(town.Router().LinkPoint({20000, reach - 10}, 1)) << width;
        EXPECT_FALSE(town.Router().LinkPoint({20000, reach + 10}, 1)) << width;
        EXPECT_FALSE(town.Router().LinkPoint({jqMap::kNoCoordinate, -jqMap::kNoCoordinate}, 1)) << width;
    }
}

TEST(Linking, PassesOverClosedRoadsAndLinkRoads) {
    const tagGeoPoint nearerToAB{1000, -10100};
    DrawnTown closed(kTown);
    closed.Limit("AB", 0);
    EXPECT_EQ(EdgesOf(closed, closed.Router().LinkPoint(nearerToAB, 1)), "AC none");
    EXPECT_EQ(EdgesOf(closed, closed.Router().LinkViaPoint(nearerToAB)), "AB BA");

    DrawnTown linked(kTown);
    linked.MakeLinks("AB");
    EXPECT_EQ(EdgesOf(linked, linked.Router().LinkPoint(nearerToAB, 1)), "AC none");
    EXPECT_EQ(EdgesOf(linked, linked.Router().LinkViaPoint(nearerToAB)), "AB BA");
}

} // namespace
} // namespace VeskRouting
