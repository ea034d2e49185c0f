#include "map/ui/MapView.h"
#include "api/idl/Database.h"
#include "api/map/MapCOMObject.h"
#include "city/City.h"
#include "city/HouseHeightProvider.h"
#include "core/text/Conversion.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/testing/TestMarkBlock.h"
#include "map/view/FlightAnimation.h"
#include "map/view/JQMapViewImpl.h"
#include "map/view/Scoped.h"
#include "map/view/ViewGeometry.h"
#include "map/view/ViewWindow.h"
#include "map/view/balloons/IBalloonPlacedEngine.h"
#include "map/view/tools/MapDrag.h"
#include "platform/sync/Clock.h"
#include "platform/windows/queue/DisplayEvents.h"
#include "tools/bench/Benchmark.h"
#include "tools/bench/RealWindow.h"

#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <numeric>
#include <random>
#include <unistd.h>

namespace Bench {
namespace {

using namespace jqMap;

constexpr SIZE kWindow{1920, 1080};
constexpr ExtentChange kJump{.animate = false};

/// A drag of ten seconds around the middle of the city, at 30 pixels a tick.
Samples MeasurePanSteps(IJQMapView& view, int scale) {
    constexpr POINT kSteps[] = {{30, 0}, {0, 30}, {-30, 0}, {0, -30}};
    constexpr int kTicksPerSide = 50;
    view.FlashObject(CentreOf(view.GetProject()->GetExtent()), scale, kJump);
    Samples samples;
    for (const POINT step : kSteps)
        for (int tick = 0; tick < kTicksPerSide; ++tick)
            samples.Measure([&] { PanByPixels(view, step); });
    return samples;
}

/// The antialiased picture that follows a drag, a flight or a notch of the wheel.
Samples MeasureRestingPictures(IJQMapView& view, int scale) {
    view.FlashObject(CentreOf(view.GetProject()->GetExtent()), scale, kJump);
    Samples samples;
    for (int round = 0; round < 20; ++round)
        samples.Measure([&] { view.RedrawMap(); });
    return samples;
}

/// From near to near across the city, out to the whole of it, and in again.
Samples MeasureFlightFrames(JQMapViewImpl& view) {
    const GeoRect city = view.GetProject()->GetExtent();
    const auto near = [&](double across, double down, int scale) {
        return view.GetRectForScale(
            {ToCoordinate(city.x1 + city.SpanX() * across), ToCoordinate(city.y1 + city.SpanY() * down)}, scale);
    };
    view.SetExtent(near(0.5, 0.5, 5000), kJump);
    const ScopedFastDrawing fast(*view.GetProject());
    // No time passes on it: every frame is drawn whole, and none waits.
    const VirtualClock clock;
    auto& balloons = dynamic_cast<IFlyingBalloonEngine&>(view.GetBalloonEngine());
    Samples samples;
    for (const GeoRect& target :
         {near(0.55, 0.47, 2000), near(0.3, 0.65, 5000), near(0.7, 0.4, 10000), city, near(0.5, 0.5, 5000)}) {
        const FlightAnimation flight(view, target);
        balloons.StartFlight(target);
        for (int number = 0; number < flight.GetFrameCount(); ++number) {
            const FlightAnimation::Frame frame = flight.GetFrame(number);
            balloons.SetFlightStep(frame.progress);
            samples.Measure([&] { view.DrawFlightFrame(view.GetRectForScale(frame.centre, frame.scale), 1); });
        }
        balloons.EndFlight();
        view.SetExtent(target, kJump);
    }
    return samples;
}

/// A bare view with the city's map, as the program draws it.
class ShownCity {
public:
    ShownCity(const City& city, SIZE size) : m_city(AnsiToWide(city.path)) {
        unsetenv("DISPLAY");
        JQMapProjectImpl& project = m_city.GetMapProject(m_window.GetLogoLayerHost());
        InitHousesAndLogos(project);
        m_window.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, size.cx, size.cy}});
        View().SetProject(&project);
        View().SetAntialiasing(true);
    }

    JQMapViewImpl& View() { return dynamic_cast<JQMapViewImpl&>(m_window.GetView()); }

private:
    ::City m_city;
    ViewWindow m_window;
};

/// Each sample reaches from the change of the extent to the pixels that a display would take.
void MeasureView(const City& city) {
    ShownCity shown(city, kWindow);
    JQMapViewImpl& view = shown.View();
    for (const int scale : {2000, 5000, 10000, 25000, 50000})
        Report("pan step at 1:" + std::to_string(scale), MeasurePanSteps(view, scale), 16);
    Report("flight frame", MeasureFlightFrames(view), 16);
    Report("picture at rest at 1:10000", MeasureRestingPictures(view, 10000), 16);
}

/// The same window on a screen of 3840x2160 with a scale of 2.
void MeasureFineView(const City& city) {
    Platform::ReportFineness(Platform::Fineness(2), kWindow);
    ShownCity shown(city, kWindow);
    JQMapViewImpl& view = shown.View();
    for (const int scale : {2000, 10000, 50000}) {
        Report("pan step at 1:" + std::to_string(scale), MeasurePanSteps(view, scale), 16);
        Report("picture at rest", MeasureRestingPictures(view, scale), 60);
    }
    Report("flight frame", MeasureFlightFrames(view), 16);
}

/// Jumps to any place and scale, and drags the map on from there.
void Stroll(RealWindow& window, std::mt19937& random, Samples& samples) {
    constexpr int kSteps = 10;
    constexpr int kScales[] = {2000, 5000, 10000, 25000, 50000};
    const auto share = [&] { return std::uniform_real_distribution()(random); };
    IJQMapView& view = window.Map().GetView();
    const GeoRect city = view.GetProject()->GetExtent();
    view.FlashObject({ToCoordinate(city.x1 + city.SpanX() * share()), ToCoordinate(city.y1 + city.SpanY() * share())},
                     kScales[random() % std::size(kScales)], kJump);
    for (int step = 0; step < kSteps; ++step) {
        samples.Measure([&] {
            PanByPixels(view, {30, 15});
            window.Idle();
        });
    }
}

/// The resident pages that belong to no file.
double OwnMegabytes() {
    std::size_t all = 0, resident = 0, ofFiles = 0;
    std::ifstream("/proc/self/statm") >> all >> resident >> ofFiles;
    return double(resident - ofFiles) * getpagesize() / (1 << 20);
}

/// The memory has to reach a plateau, and the steps must not get slower there.
void MeasureWandering(const City& city) {
    constexpr int kRounds = 8;
    constexpr int kStrollsInRound = 100;
    RealWindow window(city, {1280, 800});
    std::mt19937 random;
    for (int round = 1; round <= kRounds; ++round) {
        Samples samples;
        for (int stroll = 0; stroll < kStrollsInRound; ++stroll)
            Stroll(window, random, samples);
        Report("pan step in round " + std::to_string(round), samples);
        std::printf("  heap after it (aim: 200 MB): %.0f MB, own memory: %.0f MB\n", HeapMegabytes(), OwnMegabytes());
    }
}

/// The slider's "−" is held from the nearest scale to the whole map. The bare view draws the same pictures.
void CompareSliderSteps(RealWindow& window, IJQMapView& bare) {
    constexpr DWORD kTick = 10, kHeld = 10000;
    IJQMapView& view = window.Map().GetView();
    view.FlashObject(CentreOf(window.Map().GetFullExtent()), view.GetMinScale(), kJump);
    window.MoveMouse(window.Find(L"Vesk.ZoomSlider.Minus"));
    window.drive.PressButton();

    Samples ticks, ours, alone;
    const ScopedFastDrawing fast(*bare.GetProject());
    for (DWORD time = 0; time < kHeld; time += kTick) {
        const int scale = view.GetCurrentScale();
        const double duration = ticks.Measure([&] {
            window.drive.Advance(kTick);
            window.Idle();
        });
        if (view.GetCurrentScale() == scale)
            continue;
        ours.Add(duration);
        alone.Measure([&] { bare.SetExtent(view.GetExtent(), kJump); });
    }
    window.drive.ReleaseButton();
    Report("slider step", ours, "bare view", alone, 16);
}

Samples MeasureHovers(RealWindow& window) {
    const POINT buttons[] = {window.Find(L"Vesk.MapCommandButtonMeasure"),
                             window.Find(L"Vesk.MapCommandButtonDrawCircle")};
    Samples samples;
    for (int round = 0; round < 100; ++round)
        for (const POINT button : buttons)
            samples.Measure([&] { window.MoveMouse(button); });
    return samples;
}

/// From a near view, with the flight switched off.
Samples MeasureSelecting(RealWindow& window) {
    constexpr int kBuildings = 5000;
    MapView& map = window.Map();
    map.GetProject().SetParam(kParamAnimatedNavigation, false);
    std::vector<std::uint32_t> houses(kBuildings);

    Samples samples;
    for (int round = 0; round < 10; ++round) {
        map.ClearSelection();
        map.GetView().FlashObject(CentreOf(map.GetFullExtent()), 5000, kJump);
        std::iota(houses.begin(), houses.end(), 1 + round * kBuildings);
        samples.Measure([&] {
            map.SelectObjectVector(MapView::m_cstrLayNameHouse, houses, true);
            window.Idle();
        });
    }
    return samples;
}

/// The map window with its panels, beside a bare view of its size.
void MeasureWindow(const City& city) {
    RealWindow window(city, kWindow);
    RECT client{};
    GetClientRect(window.Map().Handle(), &client);
    ShownCity bare(city, {client.right, client.bottom});
    // The frame is to get the mouse.
    window.Frame().ActivateFrame();

    for (const int scale : {2000, 10000, 50000})
        Report("pan step at 1:" + std::to_string(scale), MeasurePanSteps(window.Map().GetView(), scale), "bare view",
               MeasurePanSteps(bare.View(), scale), 16);
    CompareSliderSteps(window, bare.View());
    Report("hover over a button", MeasureHovers(window), 2);
    Report("selecting and showing 5,000 buildings", MeasureSelecting(window), 100);
}

/// A plug-in's block marks 50,000 buildings, and the user drags the map with them.
void MeasureMarks(const City& city) {
    using namespace VeskCore;
    constexpr LONG kMarkCount = 50000;
    constexpr int kScale = 10000;
    RealWindow window(city, kWindow);
    IJQMapView& view = window.Map().GetView();
    const Samples unmarked = MeasurePanSteps(view, kScale);

    ILayerCollection* const layers = &window.Map().GetMapCOMObject();
    const auto buildings = Ask(layers, &ILayerCollection::FindLayer, L"Vesk_Map_UMLRHOUS").As<IVeskLayer>();
    const auto block = MakeObject<TestMarkBlock>(L"Marks", RGB(255, 0, 0));
    Tell(Ask(layers, &ILayerCollection::get_MapInfoLayer, buildings), &IMapInfoLayer::Register, block);
    const LONG count = Ask(Ask(buildings, &IVeskLayer::get_Table), &ITable::get_RecordCount);

    Samples first, again, redraws;
    for (int round = 0; round < 10; ++round) {
        Tell(block->filler, &IMapInfoLayerFiller::RemoveAll);
        window.Idle();
        block->drawings = 0;
        (round == 0 ? first : again).Measure([&] {
            for (std::int64_t mark = 0; mark < kMarkCount; ++mark)
                Tell(block->filler, &IMapInfoLayerFiller::AddByID, static_cast<LONG>(1 + mark * count / kMarkCount));
        });
        redraws.Measure([&] { window.Idle(); });
        if (block->drawings != 1)
            throw std::runtime_error("adding marks must draw the map once");
    }

    Report("adding 50,000 marks, the first time", first, 100);
    Report("adding 50,000 marks again", again, 100);
    Report("the one redraw after it", redraws);
    Report("pan step at 1:10000 with them", MeasurePanSteps(view, kScale), "no marks", unmarked, 16);
}

const Benchmark kView("view", MeasureView);
const Benchmark kFineView("fineview", MeasureFineView);
const Benchmark kWander("wander", MeasureWandering);
const Benchmark kMapWindow("window", MeasureWindow);
const Benchmark kMarks("marks", MeasureMarks);

} // namespace
} // namespace Bench
