#include "core/drawing/WindowPainting.h"
#include "data/writer/dump_reader.h"
#include "feedback/FeedbackRepository.h"
#include "feedback/dialogs/FeedbackMainDlg.h"
#include "feedback/dialogs/FeedbackMainView.h"
#include "feedback/map/MapErrorMarkerHolder.h"
#include "strings/FeedbackText.h"
#include "tools/bench/RealWindow.h"

#include <map>

namespace Bench {
namespace {

using namespace Feedback;

constexpr int kOpenings = 10;
constexpr int kPixelsOfStep = 3;
constexpr int kDragSteps = 200;
constexpr int kScale = 5000;

struct Organisation {
    std::uint32_t row;
    int branches;
};

Organisation FindLargest(const City& city) {
    const VeskData::table_content branches = VeskData::read_dumped_table(city.dump, "fil");
    std::map<std::uint32_t, int> counts;
    for (std::uint32_t row = VeskData::kFirstRow; row <= branches.row_count(); ++row)
        ++counts[branches.number(row, "org")];
    const auto [row, count] = *std::ranges::max_element(counts, {}, [](const auto& entry) { return entry.second; });
    return {row, count};
}

/// In a dialog that runs no loop of its own, until the card is painted.
std::shared_ptr<FeedbackMainDlg> OpenCard(RealWindow& window, std::uint32_t organisation, Samples& samples) {
    const auto dialog =
        std::make_shared<FeedbackMainDlg>(window.Context(), FeedbackText::kReportCard, HostPlacement::BesideView);
    samples.Measure([&] {
        dialog->ShowModeless(std::make_shared<FeedbackMainView>(window.Context(), dialog, organisation),
                             FeedbackKind::OrganizationCard, true);
        window.Idle();
    });
    return dialog;
}

Samples MeasureHover(RealWindow& window, const FeedbackMainDlg& dialog) {
    const RECT card = WindowRectOf(GetWindow(dialog.GetWindow(), GW_CHILD));
    Samples samples;
    for (LONG y = card.top; y < card.bottom; y += kPixelsOfStep)
        samples.Measure([&] { window.MoveMouse({(card.left + card.right) / 2, y}); });
    return samples;
}

Samples MeasureDrag(RealWindow& window) {
    MapView& map = window.Map();
    map.GetView().FlashObject(jqMap::CentreOf(map.GetFullExtent()), kScale, {.animate = false});
    FeedbackRepository& repository = *window.Context().GetFeedbackRepository();
    repository.OpenMapErrorFeedbackByType(MapErrorType::WrongPlace);
    window.Idle();

    // By its label, which is opaque.
    const RECT marker = repository.GetMarkerHolder().GetRightPlaceMarker().GetBounds();
    POINT grip{(marker.left + marker.right) / 2, marker.top + 8};
    ClientToScreen(map.Handle(), &grip);
    window.MoveMouse(grip);
    window.drive.PressButton();
    Samples samples;
    for (int step = 0; step < kDragSteps; ++step, ++grip.x, ++grip.y)
        samples.Measure([&] { window.MoveMouse(grip); });
    window.drive.ReleaseButton();
    return samples;
}

void MeasureFeedback(const City& city) {
    const Organisation largest = FindLargest(city);
    RealWindow window(city, {1920, 1080});
    Samples first, others;
    const Samples hover = MeasureHover(window, *OpenCard(window, largest.row, first));
    for (int opening = 0; opening < kOpenings; ++opening)
        OpenCard(window, largest.row, others);

    Report("first card for corrections, " + std::to_string(largest.branches) + " branches", first, 300);
    Report("the same card again", others);
    Report("hover step on it", hover, 16);
    Report("drag step of a marker on the map", MeasureDrag(window), 16);
}

const Benchmark kFeedback("feedback", MeasureFeedback);

} // namespace
} // namespace Bench
