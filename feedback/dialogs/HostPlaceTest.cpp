#include "feedback/dialogs/HostPlace.h"

#include "platform/windows/Desktop.h"

#include <gtest/gtest.h>

using namespace Feedback;

namespace {

constexpr SIZE kSize{300, 400};
constexpr RECT kScreen{0, 20, 1000, 800};
constexpr HostSurroundings kColumnLeft{kScreen, {100, 50, 900, 750}, {100, 150, 350, 750}, true};
constexpr HostSurroundings kColumnRight{kScreen, {100, 50, 900, 750}, {650, 150, 900, 750}, false};
/// Partly beyond the screen's lower right corner.
constexpr HostSurroundings kAside{kScreen, {600, 500, 1400, 1200}, {600, 600, 850, 1200}, true};

POINT CornerOf(const RECT& rect) {
    EXPECT_EQ((SIZE{Width(rect), Height(rect)}), kSize);
    return {rect.left, rect.top};
}

TEST(HostPlace, DependsOnTheFrameAndTheDirectory) {
    const struct {
        HostPlacement placement;
        HostSurroundings around;
        POINT corner;
    } cases[] = {
        {HostPlacement::Centered, kColumnLeft, {350, 200}},      {HostPlacement::Centered, kAside, {700, 400}},
        {HostPlacement::BesideView, kColumnLeft, {350, 150}},    {HostPlacement::BesideView, kColumnRight, {350, 150}},
        {HostPlacement::BesideView, kAside, {700, 400}},         {HostPlacement::AtViewCorner, kColumnLeft, {100, 150}},
        {HostPlacement::AtViewCorner, kColumnRight, {600, 150}},
    };
    for (const auto& [placement, around, corner] : cases)
        EXPECT_EQ(CornerOf(FindHostPlace(placement, kSize, around)), corner)
            << static_cast<int>(placement) << ' ' << around.frame.left << ' ' << around.isColumnLeft;
}

TEST(HostPlace, LeavesThePagesAreaUncovered) {
    const struct {
        RECT area;
        POINT corner;
    } cases[] = {
        {{500, 300, 600, 350}, {100, 150}}, // where it stands anyway
        {{350, 300, 450, 350}, {50, 150}},  // before it
        {{150, 300, 250, 350}, {250, 150}}, // behind it
        {{150, 100, 800, 200}, {100, 200}}, // below it
        {{150, 500, 800, 600}, {100, 100}}, // above it
        {{150, 100, 800, 700}, {100, 150}}, // nowhere
    };
    for (const auto& [area, corner] : cases)
        EXPECT_EQ(CornerOf(FindHostPlaceBeside(area, HostPlacement::AtViewCorner, kSize, kColumnLeft)), corner)
            << area.left << ' ' << area.top;
}

TEST(HostPlace, OfATooLargeDialogTheCaptionIsSeen) {
    EXPECT_EQ(MoveInto(kScreen, {500, 500, 1700, 1500}), (RECT{0, 20, 1200, 1020}));
}

} // namespace
