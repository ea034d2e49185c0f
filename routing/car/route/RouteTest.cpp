#include "routing/car/directions/IDrivingDirection.h"
#include "routing/car/route/IRoutePriorities.h"
#include "routing/car/route/RouteItemIterator.h"
#include "testing/ErrorOf.h"

#include <gtest/gtest.h>

namespace VeskRouting {
namespace {

using Points = std::vector<tagGeoPoint>;

std::shared_ptr<IRouteSegment> Segment(const Points& points, EdgeDirection direction = kForward, double start = 0,
                                       double end = 1) {
    const jqMap::GeoComplex line(jqMap::kPartPolyline, points);
    return CreateSegment(1, 0, &line, {400, 4}, direction, start, end, kNoNode, kNoNode);
}

LinkedPointPtr Named(const wchar_t* name) {
    LinkedPointPtr point = CreateTaggedLinkedPoint(1);
    point->SetName(name);
    return point;
}

TEST(RouteSegment, CutsItsLineAndFollowsTheTravel) {
    const Points line{{0, 0}, {200, 0}, {200, 200}};
    EXPECT_EQ(Segment(line)->GetGeometry()->GetPoints(), line);
    EXPECT_EQ(Segment(line, kForward, 0.25, 0.125)->GetGeometry()->GetPoints(), (Points{{50, 0}, {100, 0}}));
    const auto segment = Segment(line, kBackward, 0.25, 0.75);
    EXPECT_EQ(segment->GetGeometry()->GetPoints(), (Points{{200, 100}, {200, 0}, {100, 0}}));
    segment->SetEndPosition(1);
    segment->SetDirection(kForward);
    EXPECT_EQ(segment->GetGeometry()->GetPoints(), (Points{{100, 0}, {200, 0}, {200, 200}}));
    EXPECT_EQ(Testing::ErrorOf([] { RouteEnd(nullptr); }), "invalid route");
}

TEST(DirectionItem, JoinsSegmentsIntoOneLine) {
    const DirectionItemPtr item = CreateDirectionItem();
    EXPECT_EQ(item->GetFirstItemKind(), kNoItem);
    item->AddRouteItem(Segment({{0, 0}, {1, 0}, {1, 1}}));
    item->AddRouteItem(CreatePriorityItem(*Named(L"via")));
    item->AddRouteItem(CreateRouteStop(nullptr));
    item->AddRouteItem(CreateRouteStop(Named(L"first")));
    item->AddRouteItem(CreateRouteStop(Named(L"second")));
    item->AddRouteItem(Segment({{1, 1}, {5, 5}}));

    ASSERT_EQ(item->GetGeometry().GetPartCount(), 3);
    EXPECT_EQ(item->GetGeometry().GetPart(2).GetPoints(), (Points{{0, 0}, {1, 0}, {1, 1}, {5, 5}}));
    EXPECT_EQ(item->GetName(), L"first");
    EXPECT_EQ(item->GetTotal(kMetricTime), 8);
    EXPECT_FALSE(CreateDrivingDirection({})->GetItem(0));
}

TEST(RoutePriorities, StayWhileTheirLegDoes) {
    const PrioritiesPtr priorities = CreateRoutePriorities();
    const LinkedPoints points{Named(L"a"), Named(L"b"), Named(L"c")};
    priorities->UpdateStops({1, 2, 3});
    priorities->InsertPriority({1, 0}, points[2]);
    priorities->InsertPriority({0, 0}, points[1]);
    priorities->InsertPriority({0, 0}, points[0]);
    EXPECT_EQ(priorities->GetAllPriorities(), points);
    EXPECT_TRUE(priorities->GetPriorities(3).empty());
    EXPECT_THROW(priorities->InsertPriority({1, 2}, points[0]), std::out_of_range);

    const std::pair<std::vector<int>, LinkedPoints> cases[] = {
        {{1, 2, 4, 3}, {points[0], points[1]}}, {{1, 4, 2, 3}, {points[2]}}, {{3, 2, 1}, {}}, {{}, {}}};
    for (const auto& [keys, kept] : cases) {
        const PrioritiesPtr copy = CreateRoutePriorities(priorities.get());
        copy->UpdateStops(keys);
        EXPECT_EQ(copy->GetAllPriorities(), kept);
    }
}

} // namespace
} // namespace VeskRouting
