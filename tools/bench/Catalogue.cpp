#include "app/view/BaseViewThreadContext.h"
#include "tools/bench/CityReference.h"
#include "ui/frame/VeskBaseViewFrame.h"
#include "ui/search/catalogue/CCoolRubricatorDlg.h"

#include <cstdlib>

namespace Bench {
namespace {

/// Each opening is the first of its view.
void MeasureCatalogue(const City& city) {
    constexpr int kViews = 20;
    unsetenv("DISPLAY");
    Samples openings;
    for (int view = 0; view < kViews; ++view) {
        BaseViewThreadContext context(ReferenceTo(city).Get());
        context.OpenView();
        context.GetFrame()->ActivateFrame();

        std::optional<CoolRubricator::CCoolRubricatorDlg> catalogue;
        openings.Measure([&] {
            catalogue.emplace(context);
            ShowWindow(catalogue->Handle(), SW_SHOW);
            UpdateWindow(catalogue->Handle());
        });
    }
    Report("opening the catalogue", openings, 100);
}

const Benchmark kCatalogue("catalogue", MeasureCatalogue);

} // namespace
} // namespace Bench
