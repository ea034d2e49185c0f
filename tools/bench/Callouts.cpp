#include "map/engine/geometry/GeoObject.h"
#include "map/engine/geometry/RepresentativePoint.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/view/callouts/JQCallout.h"
#include "tools/bench/RealWindow.h"

#include <fstream>
#include <map>
#include <random>

namespace Bench {
namespace {

using namespace jqMap;

constexpr int kClicks = 100;
constexpr int kScale = 2000;

/// For each house that has firms, how many.
std::map<std::uint32_t, int> CountFirms(const City& city) {
    std::ifstream rows(city.dump + "/map_to_org.tsv");
    rows.ignore(std::numeric_limits<std::streamsize>::max(), '\n');
    std::map<std::uint32_t, int> firms;
    for (std::uint32_t house = 0, firm = 0; rows >> house >> firm;)
        ++firms[house];
    if (firms.empty())
        throw std::runtime_error("the dump lists no firms in houses");
    return firms;
}

JQCallout* FindCallout(const IJQMapView& view) {
    for (int index = 0; index < view.GetGraphicCount(); ++index)
        if (auto* callout = dynamic_cast<JQCallout*>(view.GetGraphic(index)))
            return callout;
    return nullptr;
}

/// From the press of the button to the painted window.
void MeasureClick(RealWindow& window, POINT point, Samples& samples) {
    ClientToScreen(window.Map().Handle(), &point);
    window.MoveMouse(point);
    window.drive.Advance(GetDoubleClickTime() + 1);
    samples.Measure([&] {
        window.drive.Click(point);
        window.Idle();
    });
}

/// In the middle of the window, so that the map need not move.
JQCallout& ClickHouse(RealWindow& window, std::uint32_t house, Samples& samples) {
    IJQMapView& view = window.Map().GetView();
    const tagGeoPoint centre =
        ObjectRepresentativePoint(*view.GetProject()->GetLayerByName(MapView::m_cstrLayNameHouse)->GetObject(house));
    view.CloseCallouts();
    view.FlashObject(centre, kScale, {.animate = false});

    MeasureClick(window, MapToDevice(*TransformOf(view), centre), samples);
    if (!FindCallout(view))
        throw std::runtime_error("a click opened no callout");
    return *FindCallout(view);
}

void MeasureCallouts(const City& city) {
    const std::map<std::uint32_t, int> firms = CountFirms(city);
    RealWindow window(city, {1920, 1080});
    window.Map().HideLogos();

    Samples anyHouse;
    std::mt19937 random;
    for (int click = 0; click < kClicks; ++click)
        ClickHouse(window, std::next(firms.begin(), random() % firms.size())->first, anyHouse);
    Report("click on a house to its callout", anyHouse, 50);

    const auto [fullest, count] = *std::ranges::max_element(firms, {}, [](const auto& house) { return house.second; });
    Samples fullestHouse, listOfFirms;
    for (int click = 0; click < kClicks; ++click) {
        const auto list = ClickHouse(window, fullest, fullestHouse).GetTab(2);
        if (!list)
            throw std::runtime_error("the fullest house has no second tab");
        MeasureClick(window, CentreOf(list->GetHeaderRect()), listOfFirms);
    }
    Report("the same with " + std::to_string(count) + " firms", fullestHouse, 50);
    Report("click on its second tab", listOfFirms);
}

const Benchmark kCallouts("callouts", MeasureCallouts);

} // namespace
} // namespace Bench
