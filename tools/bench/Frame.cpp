#include "map/ui/MapView.h"
#include "map/view/JQMapViewImpl.h"
#include "tools/bench/OpenedCity.h"

namespace Bench {
namespace {

/// The user drags the corner from the whole screen to the least size.
Samples MeasureResizeSteps(VeskBaseViewFrame& frame) {
    constexpr SIZE kLargest{1920, 1080}, kLeast{640, 480};
    constexpr int kSteps = 100;
    Samples samples;
    for (int step = 0; step <= kSteps; ++step)
        samples.Measure([&] {
            MoveWindow(frame.Handle(), 0, 0, kLargest.cx - (kLargest.cx - kLeast.cx) * step / kSteps,
                       kLargest.cy - (kLargest.cy - kLeast.cy) * step / kSteps, TRUE);
            UpdateWindow(frame.Handle());
            frame.OnFrameIdle();
        });
    return samples;
}

void MeasureFrame(const City& city) {
    const OpenedCity opened(city);
    VeskBaseViewFrame& frame = opened.Frame();
    frame.ActivateFrame();
    Report("resize step", MeasureResizeSteps(frame));

    ShowWindow(frame.GetMapView().Handle(), SW_HIDE);
    dynamic_cast<jqMap::JQMapViewImpl&>(frame.GetMapView().GetView()).FreezeSize(true);
    Report("resize step without the map", MeasureResizeSteps(frame), 16);

    Samples idleTurns;
    for (int turn = 0; turn < 1000; ++turn)
        idleTurns.Measure([&] { frame.OnFrameIdle(); });
    Report("idle turn", idleTurns);
}

const Benchmark kFrame("frame", MeasureFrame);

} // namespace
} // namespace Bench
