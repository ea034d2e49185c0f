#include "city/City.h"
#include "core/text/Conversion.h"
#include "routing/car/testing/ReferenceRoutes.h"
#include "testing/TestFiles.h"
#include "tools/probe/testing/Questions.h"

#include <gtest/gtest.h>

namespace Probe {
namespace {

using namespace Reference;

std::string AskTown(const std::string& question) {
    return Ask(Testing::SampleTownPath().string(), question);
}

std::string PlaceOf(const VeskRouting::LinkedPointPtr& point) {
    return std::to_string(point->GetSourcePoint().x) + "," + std::to_string(point->GetSourcePoint().y);
}

TEST(RouteVerb, PrintsTheCostThenEdgesDirectionsAndPoints) {
    City city(AnsiToWide(Testing::SampleTownPath().string()));
    const DumpedRoads roads(Testing::SampleTownDump());
    std::mt19937 random(1);
    for (const bool isFastest : {true, false}) {
        const Settings settings{isFastest, 1, Moment("2011-11-28 08:30")};
        Apply(settings, *city.GetCarRouter());
        const TurnGraph graph = roads.GraphFor(settings);
        VeskRouting::LinkedPoints trip;
        do {
            trip = RandomTrip(*city.GetCarRouter(), random, 1);
        } while (CheapestCost(graph, trip) == kNoWay);

        std::istringstream answer(AskTown("route " + PlaceOf(trip[0]) + " " + PlaceOf(trip[2]) + " --via " +
                                          PlaceOf(trip[1]) + " --time \"2011-11-28 08:30\"" +
                                          (isFastest ? "" : " --shortest")));
        std::string kind;
        std::uint64_t cost = 0;
        answer >> kind >> cost;
        // The via point is linked once more from its place on the road, which is rounded to a centimetre.
        EXPECT_NEAR(cost, CheapestCost(graph, trip), 4);
        std::vector<std::string> kinds{kind};
        while (answer.ignore(std::numeric_limits<std::streamsize>::max(), '\n') >> kind) {
            if (kind != kinds.back())
                kinds.push_back(kind);
        }
        EXPECT_EQ(kinds, (std::vector<std::string>{"cost", "edge", "direction", "point"}));
    }
}

TEST(RouteVerb, SaysWhyThereIsNoRoute) {
    EXPECT_EQ(AskTown("route -90000000,0 -90000000,5"), "no route\npoint\tstart\tunlinked\npoint\tfinish\tunlinked\n");
    EXPECT_NE(AskTown("route 0,0 1,1 --time \"2011-02-30 08:30\"").find("not a time"), std::string::npos);
}

} // namespace
} // namespace Probe
