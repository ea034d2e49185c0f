#include "app/view/BaseViewThreadContext.h"
#include "stat/counting/RecordAdders.h"
#include "tools/bench/CityReference.h"

#include <cstdlib>
#include <random>

namespace Bench {
namespace {

void MeasureStatistics(const City& city) {
    constexpr int kOrganisations = 10'000, kBatches = 100, kBatch = 1000, kViews = 5;
    unsetenv("DISPLAY");
    std::mt19937 random(1);
    Samples batches, closings;
    for (int view = 0; view < kViews; ++view) {
        BaseViewThreadContext context(ReferenceTo(city).Get());
        context.OpenView();
        for (int batch = 0; batch < kBatches; ++batch)
            batches.Measure([&] {
                for (int record = 0; record < kBatch; ++record)
                    AddOrgViewRecord(context, ExtStat::OrgAction::Shown, 1 + random() % kOrganisations, 1, 0);
            });
        closings.Measure([&] { context.ReleaseFrame(true); });
    }
    Report("1,000 records", batches);
    Report("closing a view after 100,000 records", closings);
}

const Benchmark kStatistics("stats", MeasureStatistics);

} // namespace
} // namespace Bench
