#include "api/util/ApiCall.h"
#include "api/util/values/CriteriaSet.h"
#include "core/drawing/OwnedDC.h"
#include "directory/pane/DirectoryPage.h"
#include "directory/pane/DirectoryPane.h"
#include "print/PrintContext.h"
#include "print/VeskPrintPreview.h"
#include "print/document/VeskPrintDrawer.h"
#include "print/elements/DirectoryCellPrintElement.h"
#include "print/elements/PrintElementImpl.h"
#include "print/preview/VeskPrintPreviewView.h"
#include "print/printer/PrinterJob.h"
#include "print/printer/PrinterSettings.h"
#include "testing/PrintServer.h"
#include "tools/bench/RealWindow.h"
#include "ui/frame/FrameModeSwitcher.h"

#include <filesystem>

namespace Bench {
namespace {

/// As many as a document takes.
constexpr int kCards = 201;
constexpr int kRounds = 10;

/// Of the city's pharmacies, the first that have something to unfold.
void ExpandCards(RealWindow& window) {
    DirectoryCollection& directories = window.Context().GetDirectoryCollection();
    const auto criteria = VeskUtil::CreateCriteriaSet();
    Tell(criteria, &VeskCore::ICriteriaSet::put_Criterion, SearchKeywords::searchkwd_name_, L"аптека");
    directories.Search(criteria, {}, {});

    int expanded = 0;
    for (const auto& cell : *dynamic_cast<DirectoryPage&>(*directories.GetPane().GetActivePage()).GetCells()) {
        using Card = VeskCore::IDirectoryExpandableViewCellController;
        const auto card = cell.As<Card>();
        if (expanded == kCards || !card || !Ask(card, &Card::get_CanExpand))
            continue;
        Tell(card, &Card::Expand);
        ++expanded;
    }
    if (expanded < kCards)
        throw std::runtime_error("too few cards");
    window.Idle();
}

/// Of a firm with very many branches.
std::wstring MakeLongCard(int branches) {
    const std::wstring day = L"<td>9<sup>00</sup><br>20<sup>00</sup></td>";
    std::wstring html;
    for (int branch = 1; branch <= branches; ++branch) {
        html += L"<div vesk_full_h_print=\"1\"><b>Зелёная улица, " + std::to_wstring(branch) +
                L"</b><div>+7 (123) 716−92−77</div><table vesk_full_h_print=\"1\"><tr>";
        for (int number = 0; number < 7; ++number)
            html += day;
        html += L"</tr></table></div>";
    }
    return html;
}

void MeasureLongCard() {
    constexpr int kBranches = 1200;
    const std::wstring html = MakeLongCard(kBranches);
    PrinterSettings& settings = PrinterSettings::Instance();
    settings.EnsurePrinter();
    const OwnedDC dc(settings.CreateInfoContext());
    Samples samples;
    for (int round = 0; round < kRounds; ++round) {
        samples.Measure([&] {
            print_impl::PrintElementContainerImpl cards;
            cards.AddElement(CreateDirectoryCellPrintElement(html, nullptr, false), true);
            VeskPrintColumnLayoutManager columns(2);
            columns.Place(cards, dc.get(), settings.GetPrintableRect(), {});
        });
    }
    Report("a card with " + std::to_string(kBranches) + " branches", samples, 1000);
}

void SwitchPreview(RealWindow& window, bool on) {
    if (on)
        PrinterSettings::Instance().CheckDefaultPrinter();
    window.Context().GetViewModeSwitch().SwitchMode(on ? VeskCore::BaseFrameViewModePrintPreview
                                                       : VeskCore::BaseFrameViewModeStandard);
    window.Idle();
}

void MeasureOpening(RealWindow& window, const std::string& shown) {
    Samples samples;
    for (int round = 0; round < kRounds; ++round) {
        SwitchPreview(window, false);
        samples.Measure([&] { SwitchPreview(window, true); });
    }
    Report("opening the preview of " + shown, samples, 1000);
}

/// Each page, and back to the first, which has the map.
void MeasureTurning(RealWindow& window) {
    VeskPrintPreviewView& view = window.Context().GetPrintPreview().GetView();
    const auto turnTo = [&](int page) {
        view.SetPage(page);
        window.Idle();
    };
    Samples cards, map;
    for (int page = 2; page <= view.GetPageCount(); ++page) {
        cards.Measure([&] { turnTo(page); });
        map.Measure([&] { turnTo(1); });
    }
    Report("turning to one of " + std::to_string(view.GetPageCount()) + " pages", cards, 150);
    Report("turning to the page with the map", map, 150);
}

void MeasureDocument(RealWindow& window, const Testing::PrintServer& server) {
    VeskPrintDrawer& drawer = window.Context().GetPrintContext().GetDrawer();
    Samples samples;
    for (int round = 0; round < kRounds; ++round) {
        drawer.BeginPrinting();
        samples.Measure([&] {
            PrinterJob job(PrinterSettings::Instance().GetDevMode(), drawer, L"Velm");
            if (!job.StartRange(1, drawer.GetPageCount(), 1, false))
                throw std::runtime_error("the document was not printed");
        });
        drawer.EndPrinting();
    }
    Report("writing the whole PDF", samples, 3000);
    std::printf("  its size (aim: 5 MB): %.2f MB\n", std::filesystem::file_size(server.Job(1).Pdf()) / 1e6);
}

void MeasurePrinting(const City& city) {
    Testing::PrintServer server;
    server.Start();
    MeasureLongCard();
    RealWindow window(city, {1920, 1080});
    const MemoryPeak peak;
    MeasureOpening(window, "a map");
    SwitchPreview(window, false);

    ExpandCards(window);
    MeasureOpening(window, "map and cards");
    MeasureTurning(window);
    MeasureDocument(window, server);
    std::printf("  %.0f MB more memory at the peak\n", peak.Megabytes());
}

const Benchmark kPrinting("print", MeasurePrinting);

} // namespace
} // namespace Bench
