#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "core/text/Conversion.h"
#include "map/engine/geometry/GeoRect.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/LocationResolver.h"
#include "tools/bench/Benchmark.h"

#include <random>

namespace Bench {
namespace {

using namespace jqMap;

constexpr int kPoints = 2000;

/// Anywhere on the map: among houses and in open country.
std::vector<tagGeoPoint> ScatterPoints(const GeoRect& extent) {
    std::mt19937 random;
    std::uniform_int_distribution across(extent.x1, extent.x2), down(extent.y1, extent.y2);
    std::vector<tagGeoPoint> points;
    while (points.size() < kPoints)
        points.push_back({across(random), down(random)});
    return points;
}

void MeasureResolver(const City& city) {
    BaseViewThreadContext context(AnsiToWide(city.path));
    LocationResolver& resolver = context.GetLocationResolver();
    const std::vector<tagGeoPoint> points = ScatterPoints(context.GetCity().GetMapProject().GetExtent());

    const auto measure = [&](const std::string& what, const std::function<LocationRecord(tagGeoPoint)>& resolve) {
        Samples samples;
        for (const tagGeoPoint point : points)
            samples.Measure([&] {
                if (resolve(point).name.empty())
                    throw std::runtime_error("a point has no name");
            });
        Report(what, samples, 2);
    };
    const auto nearestNamed = [&](tagGeoPoint point) {
        return resolver.ResolveAtPoint(point, LocationResolver::Mode::NearestNamed);
    };
    measure("naming a point, map not yet read", nearestNamed);
    measure("naming it again", nearestNamed);
    measure("naming a point on a road", [&](tagGeoPoint point) { return resolver.ResolveOnRoad(point); });
}

const Benchmark kResolver("resolver", MeasureResolver);

} // namespace
} // namespace Bench
