#include "tools/bench/OpenedCity.h"
#include "ui/search/catalogue/CCoolRubricatorDlg.h"

namespace Bench {
namespace {

/// Each opening is the first of its view.
void MeasureCatalogue(const City& city) {
    constexpr int kViews = 20;
    Samples openings;
    for (int view = 0; view < kViews; ++view) {
        OpenedCity opened(city);
        opened.Frame().ActivateFrame();

        std::optional<CoolRubricator::CCoolRubricatorDlg> catalogue;
        openings.Measure([&] {
            catalogue.emplace(opened.Context());
            ShowWindow(catalogue->Handle(), SW_SHOW);
            UpdateWindow(catalogue->Handle());
        });
    }
    Report("opening the catalogue", openings, 100);
}

const Benchmark kCatalogue("catalogue", MeasureCatalogue);

} // namespace
} // namespace Bench
