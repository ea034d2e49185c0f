#include "print/printer/Papers.h"

#include <algorithm>

namespace {

// In tenths of a millimetre.
constexpr SIZE kA4{2100, 2970};

// In hundredths.
constexpr int kLeastPrintableSide = 8500;
constexpr int kHundredthsPerTenth = 10;

std::optional<PrinterPaper> ChosenPaper(HANDLE printer, const DEVMODEW& mode) {
    const std::vector<PrinterPaper> papers = PaperCapabilities(printer);
    const auto found = std::ranges::find(papers, TakenPaper(mode), &PrinterPaper::id);
    return found == papers.end() ? std::nullopt : std::optional(*found);
}

} // namespace

std::vector<PrinterPaper> PaperCapabilities(HANDLE printer) {
    const auto info = GetPrinterW(printer);
    return info ? DeviceCapabilitiesW(info->pPrinterName) : std::vector<PrinterPaper>();
}

bool IsPaperUsable(const PrinterPaper& paper) {
    return paper.size.cx >= kLeastPaperSide && paper.size.cy >= kLeastPaperSide;
}

bool HasUsablePaper(HANDLE printer) {
    return std::ranges::any_of(PaperCapabilities(printer), IsPaperUsable);
}

bool IsPaperSizeUsable(HANDLE printer, const DEVMODEW& mode) {
    const auto paper = mode.dmFields & DM_PAPERSIZE ? ChosenPaper(printer, mode) : std::nullopt;
    return paper && IsPaperUsable(*paper);
}

bool AreMarginsUsable(HANDLE printer, const DEVMODEW& mode, const RECT& margins) {
    const auto paper = mode.dmFields & (DM_ORIENTATION | DM_PAPERSIZE) ? ChosenPaper(printer, mode) : std::nullopt;
    if (!paper || !IsPaperUsable(*paper))
        return false;

    SIZE size = paper->size;
    if (mode.dmOrientation == DMORIENT_LANDSCAPE)
        std::swap(size.cx, size.cy);
    return size.cx * kHundredthsPerTenth - margins.left - margins.right >= kLeastPrintableSide &&
           size.cy * kHundredthsPerTenth - margins.top - margins.bottom >= kLeastPrintableSide;
}

WORD FindPaper(HANDLE printer, SIZE size, std::wstring_view name) {
    WORD nearest = kNoPaper;
    SIZE least{};
    for (const PrinterPaper& paper : PaperCapabilities(printer)) {
        if (!name.empty() && paper.name == name)
            return paper.id;

        const SIZE distance{std::abs(paper.size.cx - size.cx), std::abs(paper.size.cy - size.cy)};
        if (nearest == kNoPaper || (distance.cx < least.cx && distance.cy < least.cy)) {
            nearest = paper.id;
            least = distance;
        }
    }
    return nearest;
}

WORD FindA4Paper(HANDLE printer) {
    return FindPaper(printer, kA4, L"A4");
}
