#include "stat/counting/RecordAdders.h"
#include "tools/bench/OpenedCity.h"

#include <random>

namespace Bench {
namespace {

void MeasureStatistics(const City& city) {
    constexpr int kOrganisations = 10'000, kBatches = 100, kBatch = 1000, kViews = 5;
    std::mt19937 random(1);
    Samples batches, closings;
    for (int view = 0; view < kViews; ++view) {
        OpenedCity opened(city);
        for (int batch = 0; batch < kBatches; ++batch)
            batches.Measure([&] {
                for (int record = 0; record < kBatch; ++record)
                    AddOrgViewRecord(opened.Context(), ExtStat::OrgAction::Shown, 1 + random() % kOrganisations, 1, 0);
            });
        closings.Measure([&] { opened.Frame().DestroyFrame(); });
    }
    Report("1,000 records", batches);
    Report("closing a view after 100,000 records", closings);
}

const Benchmark kStatistics("stats", MeasureStatistics);

} // namespace
} // namespace Bench
