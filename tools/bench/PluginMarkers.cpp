#include "api/idl/testing/ShapeLayer.h"
#include "api/map/MapCOMObject.h"
#include "api/symbols/Symbols.h"
#include "map/ui/testing/TestMarkBlock.h"
#include "tools/bench/RealWindow.h"

#include <random>

namespace Bench {
namespace {

using namespace VeskCore;

constexpr int kMarkers = 10000;
constexpr int kScale = 10000;
constexpr int kRounds = 20;

ComPtr<ILayer> ScatterMarkers(const jqMap::GeoRect& area) {
    const auto layer = MakeObject<TestPlugin::ShapeLayer>();
    const auto marker = VeskUtil::CreateRasterMarkerSymbol(MakePlainRaster(RGB(200, 40, 40)).Get(), 1);
    std::mt19937 random;
    std::uniform_int_distribution<LONG> x(area.x1, area.x2), y(area.y1, area.y2);
    for (int index = 0; index < kMarkers; ++index)
        layer->shapes.push_back({ComponentDimensionPoint, {{x(random), y(random)}}, marker, {}});
    return layer;
}

Samples MeasureRedraws(jqMap::IJQMapView& view) {
    Samples samples;
    for (int round = 0; round < kRounds; ++round)
        samples.Measure([&] { view.RedrawMap(); });
    return samples;
}

void MeasurePluginMarkers(const City& city) {
    RealWindow window(city, {1920, 1080});
    MapView& map = window.Map();
    map.GetView().FlashObject(jqMap::CentreOf(map.GetFullExtent()), kScale, {.animate = false});
    const ComPtr<ILayer> layer = ScatterMarkers(map.GetVisibleExtent());
    ILayerCollection* const layers = &map.GetMapCOMObject();

    for (const bool antialiased : {false, true}) {
        map.SetAntialiasing(antialiased);
        Report(antialiased ? "antialiased redraw" : "plain redraw", MeasureRedraws(map.GetView()));
        Tell(layers, &ILayerCollection::AddLayer, layer);
        Report("the same with 10,000 markers of a plug-in (aim: 50 ms more)", MeasureRedraws(map.GetView()));
        Tell(layers, &ILayerCollection::RemoveLayer, layer);
    }
}

const Benchmark kPluginMarkers("plugin-markers", MeasurePluginMarkers);

} // namespace
} // namespace Bench
