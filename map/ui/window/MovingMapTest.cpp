#include "map/ui/testing/MapWindowFixture.h"
#include "map/view/tools/MapDrag.h"
#include "platform/windows/queue/DisplayEvents.h"

#include <random>

namespace {

using namespace jqMap;

/// The sample town on a fine screen.
class MovingMap : public MapWindowFixture {
protected:
    static constexpr SIZE kScreen{1024, 768};

    ~MovingMap() override { Platform::ReportFineness({}, kScreen); }

    ScreenPicture Picture() {
        Idle();
        return CaptureWindow(Map().Handle());
    }
};

std::ptrdiff_t CountDifferences(const ScreenPicture& a, const ScreenPicture& b) {
    std::ptrdiff_t count = 0;
    for (std::size_t pixel = 0; pixel < a.pixels.size(); ++pixel)
        count += a.pixels[pixel] != b.pixels[pixel];
    return count;
}

TEST_F(MovingMap, LooksAsIfItWereDrawnWhole) {
    // Where a long edge leaves the window, its slope may be off by less than a pixel.
    constexpr std::ptrdiff_t kMostAtEdges = 2000;
    std::mt19937 random;
    const auto anyOf = [&](int low, int high) { return std::uniform_int_distribution(low, high)(random); };
    const GeoRect town = Map().GetFullExtent();
    for (const double fineness : {1.25, 2.0}) {
        Platform::ReportFineness(Platform::Fineness(fineness), kScreen);
        for (int round = 0; round < 12; ++round) {
            Map().SetHouses3D(round % 2 == 0);
            Show({anyOf(town.x1, town.x2), anyOf(town.y1, town.y2)}, anyOf(1400, 12000));
            std::string way = std::to_string(View().GetCurrentScale()) + ":";
            for (int step = 0; step < 5; ++step) {
                const POINT by{anyOf(-60, 60), anyOf(-60, 60)};
                PanByPixels(View(), by);
                way += " " + std::to_string(by.x) + "," + std::to_string(by.y);
            }
            const ScreenPicture moved = Picture();
            View().RedrawMap();
            EXPECT_LT(CountDifferences(moved, Picture()), kMostAtEdges) << fineness << ", 1:" << way;
        }
    }
}

} // namespace
