#include "data/writer/dump_reader.h"
#include "platform/windows/queue/DisplayEvents.h"
#include "tools/bench/Column.h"
#include "tools/bench/RealWindow.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <map>

#include <fcntl.h>
#include <sys/resource.h>
#include <unistd.h>

namespace Bench {
namespace {

Samples Repeat(Column& column, int times, const std::function<void()>& action) {
    Samples samples;
    for (int time = 0; time < times; ++time) {
        samples.Measure(action);
        column.Rest();
    }
    return samples;
}

/// Their rows, those with the most firms and branches first.
std::vector<LONG> RubricsBySize(const City& city) {
    std::map<LONG, int> sizes;
    for (const char* table : {"org_rub", "fil_rub"}) {
        const VeskData::table_content links = VeskData::read_dumped_table(city.dump, table);
        for (std::uint32_t row = 1; row <= links.row_count(); ++row)
            ++sizes[static_cast<LONG>(links.number(row, "rub"))];
    }

    std::vector<LONG> rubrics;
    for (const auto& [rubric, size] : sizes)
        rubrics.push_back(rubric);
    std::ranges::stable_sort(rubrics, std::greater(), [&](LONG rubric) { return sizes[rubric]; });
    return rubrics;
}

/// From Enter to the new cards, and on to the map's new picture, when each rubric is sought for the first time. Every
/// second search finds the map far away. The key that waits ends the flight, which would take its own time.
void MeasureFirstTimes(Column& column, const std::vector<LONG>& rubrics) {
    jqMap::IJQMapView& map = column.Context().GetMapView().GetView();
    const jqMap::GeoRect city = column.Context().GetMapView().GetFullExtent();
    Samples cards, cardsBeforeFlight, pictures;
    for (std::size_t place = 0; place < rubrics.size(); ++place) {
        const bool flies = place % 2 != 0;
        map.SetExtent(flies ? map.GetRectForScale(city.GetMin(), 2000) : city, {.animate = false});
        column.Rest();
        Platform::ReportInput({.message = WM_KEYDOWN, .window = GetActiveWindow(), .code = VK_CLEAR});
        (flies ? cardsBeforeFlight : cards).Measure([&] {
            column.Search(SearchKeywords::searchkwd_rub_id_, rubrics[place]);
        });
        pictures.Measure([&] { column.Rest(); });
    }
    Report("a rubric's cards, the first time", cards, 100);
    Report("the same, before a flight", cardsBeforeFlight, 100);
    Report("the map's picture after them", pictures);
}

long CountDiskWaits() {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_majflt;
}

/// A hard disk manages some hundred reads a second, and the search waits for each.
void MeasureColdDisk(const City& city) {
    constexpr double kReadsPerSecond = 100;
    const LONG largest = RubricsBySize(city).at(0);
    const int file = open(city.path.c_str(), O_RDONLY);
    posix_fadvise(file, 0, 0, POSIX_FADV_DONTNEED);
    close(file);

    const long start = CountDiskWaits();
    RealWindow window(city, {1920, 1080});
    const long opened = CountDiskWaits();
    const auto criteria = VeskUtil::CreateCriteriaSet();
    Tell(criteria, &VeskCore::ICriteriaSet::put_Criterion, SearchKeywords::searchkwd_rub_id_, Variant(largest));
    window.Context().GetDirectoryCollection().Search(criteria, {}, {});
    window.Idle();
    const long found = CountDiskWaits();
    std::printf(
        "  with nothing cached, at 100 reads a second: opening %.1f s, then the largest rubric (aim: 1 s) %.1f s\n",
        (opened - start) / kReadsPerSecond, (found - opened) / kReadsPerSecond);
}

void MeasureSearch(Column& column, const std::string& what, const wchar_t* criterion, const Variant& value,
                   double aim = 0) {
    const Samples samples = Repeat(column, 10, [&] { column.Search(criterion, value); });
    Report(what + ", " + std::to_string(column.GetCount()) + " found", samples, aim);
}

void MeasureGrid(Column& column) {
    Report("scroll step", Repeat(column, 100, [&] { column.Send(WM_MOUSEWHEEL, MAKELONG(0, -WHEEL_DELTA)); }), 16);
    Report("page step", Repeat(column, 10, [&] { column.Send(WM_KEYDOWN, VK_PRIOR); }));

    Samples expansions;
    for (int card = 0; card < 50; ++card) {
        column.Send(WM_KEYDOWN, VK_DOWN);
        expansions.Measure([&] { column.Send(WM_KEYDOWN, VK_RETURN); });
        column.Send(WM_KEYDOWN, VK_RETURN);
        column.Rest();
    }
    Report("expansion", expansions, 16);
}

void MeasureFilters(Column& column, LONG rubric) {
    Samples openings;
    Samples applications;
    for (int time = 0; time < 10; ++time) {
        column.Search(SearchKeywords::searchkwd_rub_id_, rubric);
        openings.Measure([&] { column.FollowLink(L"vesk_toggle_expand"); });
        column.FollowLink(L"vesk_filter:contacts:www_exists");
        applications.Measure([&] { column.FollowLink(L"ApplyLink"); });
        column.Rest();
    }
    Report("opening the filters", openings);
    Report("applying a filter", applications);
}

/// Each round has the same searches, and fills the history.
void MeasureMemory(Column& column, const std::vector<LONG>& rubrics) {
    constexpr std::size_t kSearchesInRound = 50;
    for (int round = 1; round <= 3; ++round) {
        for (std::size_t search = 0; search < kSearchesInRound; ++search) {
            column.Search(SearchKeywords::searchkwd_rub_id_, rubrics[search % rubrics.size()]);
            column.Rest();
        }
        std::printf("heap after %zu searches: %.1f MB\n", round * kSearchesInRound, HeapMegabytes());
    }
}

void MeasureDirectory(const City& city) {
    unsetenv("DISPLAY");
    const std::vector<LONG> rubrics = RubricsBySize(city);
    Column column(city);

    MeasureFirstTimes(column, rubrics);
    MeasureSearch(column, "all organisations", SearchKeywords::searchkwd_org_advertisers_, false, 500);
    MeasureSearch(column, "a common word", SearchKeywords::searchkwd_name_, L"улица");
    MeasureSearch(column, "largest rubric", SearchKeywords::searchkwd_rub_id_, rubrics.at(0), 100);
    MeasureGrid(column);
    MeasureFilters(column, rubrics.at(0));
    MeasureMemory(column, rubrics);
}

const Benchmark kDirectory("directory", MeasureDirectory);
const Benchmark kColdDisk("cold", MeasureColdDisk);

} // namespace
} // namespace Bench
