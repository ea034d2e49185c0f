#include "map/ui/routes/RouteLineGroup.h"

#include <gmock/gmock.h>

namespace {

/// Each letter is a point.
std::vector<std::string> Chained(const std::vector<std::string>& lines) {
    RouteLineGroup group;
    for (const std::string& line : lines) {
        std::vector<jqMap::tagGeoPoint> points;
        for (const char letter : line)
            points.push_back({letter, 0});
        group.AddLine(points);
    }
    group.MergeChains();

    std::vector<std::string> chains;
    for (const RouteLineGroup::Chain& chain : group.GetChains()) {
        std::string& letters = chains.emplace_back();
        for (const jqMap::tagGeoPoint point : chain)
            letters += static_cast<char>(point.x);
    }
    return chains;
}

TEST(RouteLineGroup, StretchesThatMeetBecomeOneChain) {
    const struct {
        std::vector<std::string> lines;
        std::vector<std::string> chains;
    } cases[] = {
        {{"ABC", "AXY"}, {"YXABC"}},         {{"ABC", "YXA"}, {"YXABC"}},
        {{"ABC", "CXY"}, {"ABCXY"}},         {{"ABC", "YXC"}, {"ABCXY"}},
        {{"AB", "CD", "BC"}, {"ABCD"}},      {{"AB", "EF", "CD", "DE", "BC"}, {"ABCDEF"}},
        {{"ABC", "BX", "Z"}, {"ABC", "BX"}},
    };
    for (const auto& [lines, chains] : cases)
        EXPECT_EQ(Chained(lines), chains);
}

} // namespace
