#include "map/ui/marks/IconLayout.h"

#include "map/ui/testing/TestMarkBlock.h"

#include <gmock/gmock.h>

namespace {

using namespace MapInfoLayerDetails;

RasterPtr Square(int side) {
    return VeskUtil::ReadRaster(MakePlainRaster(0, side, side));
}

TEST(IconLayout, ChoosesTheSmallestPictureThatIsLargeEnough) {
    const RasterList list{Square(24), Square(8), Square(16), Square(12)};
    const std::pair<int, int> sideAtScale[] = {{10000000, 8}, {100000, 8}, {50000, 12}, {22500, 16}, {10000, 24}};
    for (const auto& [scale, side] : sideAtScale)
        EXPECT_EQ(ChooseRasterForScale(list, scale)->GetWidth(), side) << scale;

    EXPECT_EQ(ChooseRasterForScale(list, 1400), list.back()) << "none is large enough";
}

TEST(IconLayout, DrawsTheFirstGroupAndItsHighestPriorityLast) {
    const RasterPtr icon = Square(16);
    const auto mark = [](int id, BlockNumbers block, int priority) {
        return PointInfo{id, {id, 0}, {{block, priority, nullptr, nullptr}}};
    };
    const PointInfo points[] = {mark(1, {1, 1}, 0), mark(2, {2, 2}, 9), mark(3, {1, 3}, 5),
                                mark(4, {1, 3}, 0), mark(5, {3, 4}, 0), mark(6, {3, 5}, 0)};

    // Block 4 has no icon, and block 5 is not shown.
    IconLayout layout({{1, icon}, {2, icon}, {3, icon}, {4, nullptr}}, icon, 5000);
    for (const PointInfo& point : points)
        layout.AddPoint(point);

    std::vector<int> order;
    for (const IconPlacement& placement : layout.TakePlacements())
        order.push_back(placement.point->id);
    EXPECT_THAT(order, testing::ElementsAre(2, 4, 1, 3));
}

} // namespace
