#include "print/printer/PrinterSettings.h"

#include "core/drawing/OwnedDC.h"
#include "core/text/FilledText.h"
#include "core/text/StringResource.h"
#include "platform/printing/PrinterContexts.h"
#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"
#include "print/PrintWarning.h"
#include "print/layout/PaperLengths.h"
#include "print/printer/PrinterJob.h"
#include "print/printer/PrinterLog.h"
#include "strings/EngineText.h"
#include "strings/PrinterText.h"

#include <algorithm>
#include <array>
#include <stdexcept>

namespace {

/// Empty when it could not be opened.
std::shared_ptr<void> Own(HANDLE printer) {
    return printer ? std::shared_ptr<void>(printer, ClosePrinter) : nullptr;
}

/// 0 when it can be used.
int FindFaultOfDefaultPrinter(HANDLE printer) {
    if (!printer) {
        LogPrinterError("Can't get access to printer");
        return PrinterText::kNoPrinter;
    }
    return HasUsablePaper(printer) ? 0 : PrinterText::kNoUsablePaper;
}

RECT ConvertSides(HDC dc, const RECT& sides, int (*convert)(int length, int dotsPerInch)) {
    const int across = GetDeviceCaps(dc, LOGPIXELSX);
    const int down = GetDeviceCaps(dc, LOGPIXELSY);
    return {convert(sides.left, across), convert(sides.top, down), convert(sides.right, across),
            convert(sides.bottom, down)};
}

/// Of two lengths that were measured on different printers.
bool AreAlike(LONG one, LONG other) {
    constexpr LONG kRounding = 10;
    return std::abs(one - other) <= kRounding;
}

std::vector<PRINTPAGERANGE> ChosenPages(const PRINTDLGEXW& dialog, UINT currentPage) {
    if (dialog.Flags & PD_CURRENTPAGE)
        return {{currentPage, currentPage}};
    return dialog.Flags & PD_PAGENUMS ? dialog.pageRanges : std::vector{PRINTPAGERANGE{1, dialog.nMaxPage}};
}

} // namespace

PrinterSettings& PrinterSettings::Instance() {
    static PrinterSettings settings;
    return settings;
}

bool PrinterSettings::EnsurePrinter() {
    if (!m_choice.printer)
        TakeOver(Own(ReopenPrinter(GetDefaultPrinterW())));
    return m_choice.printer != nullptr;
}

void PrinterSettings::TakeOver(std::shared_ptr<void> printer) {
    m_choice.printer = std::move(printer);
    if (const auto info = GetPrinterW(GetPrinter()))
        m_choice.mode = info->pDevMode;
}

void PrinterSettings::Close() {
    m_choice = {.margins = m_choice.margins};
}

void PrinterSettings::CheckDefaultPrinter() {
    bool isRemoved = false;
    std::shared_ptr<void> printer = Own(OpenDefaultPrinter(m_choice.mode.dmDeviceName, isRemoved));
    const bool isInUse = !m_clients.empty(); // by a preview that is open, and goes on with its printer
    if (const int fault = FindFaultOfDefaultPrinter(printer.get())) {
        if (!isInUse)
            Close();
        throw fault;
    }
    // The preview that follows must not fail because the print system is slow to answer again.
    if (!m_choice.printer || (isRemoved && !isInUse))
        TakeOver(std::move(printer));
}

void PrinterSettings::RepairPage() {
    DEVMODEW& mode = m_choice.mode;
    if (!IsPaperSizeUsable(GetPrinter(), mode))
        if (const WORD paper = FindA4Paper(GetPrinter()); paper != kNoPaper)
            mode.dmPaperSize = paper;
    if (!AreMarginsUsable(GetPrinter(), mode, m_choice.margins)) {
        m_choice.margins = kNarrowMargins.margins;
        mode.dmOrientation = DMORIENT_PORTRAIT;
    }
}

void PrinterSettings::SetMargins(const RECT& margins) {
    if (margins != m_choice.margins && Adopt({m_choice.printer, m_choice.mode, margins}))
        NotifyMarginsChanged();
}

short PrinterSettings::GetOrientation() const {
    return m_choice.mode.dmFields & DM_ORIENTATION ? m_choice.mode.dmOrientation : 0;
}

void PrinterSettings::SetOrientation(short orientation) {
    DEVMODEW mode = m_choice.mode;
    mode.dmOrientation = orientation;
    ChangeMode(DM_ORIENTATION, mode);
}

WORD PrinterSettings::GetPaperSize() const {
    return m_choice.mode.dmFields & DM_PAPERSIZE ? TakenPaper(m_choice.mode) : 0;
}

void PrinterSettings::SetPaperSize(WORD paperId) {
    DEVMODEW mode = m_choice.mode;
    mode.dmPaperSize = paperId;
    ChangeMode(DM_PAPERSIZE, mode);
}

void PrinterSettings::ChangeMode(DWORD field, const DEVMODEW& mode) {
    if (!(mode.dmFields & field))
        return;
    if (mode == m_choice.mode || Adopt({m_choice.printer, mode, m_choice.margins}))
        NotifyPrinterChanged();
}

bool PrinterSettings::Adopt(Choice choice) {
    if (!AreMarginsUsable(choice.printer.get(), choice.mode, choice.margins)) {
        ShowPrintWarning(PrinterText::kAreaTooSmall);
        return false;
    }
    m_choice = std::move(choice);
    return true;
}

HDC PrinterSettings::CreateInfoContext() const {
    return m_choice.printer ? CreateICW(m_choice.mode.dmDeviceName, &m_choice.mode) : nullptr;
}

RECT PrinterSettings::MeasureOnOwnContext(RECT (PrinterSettings::*measure)(HDC) const) const {
    const OwnedDC dc(CreateInfoContext());
    if (!dc)
        throw std::runtime_error("Calc margins: printer is not defined");
    return (this->*measure)(dc.get());
}

RECT PrinterSettings::GetPhysicalMargins(HDC dc) const {
    if (!dc)
        return MeasureOnOwnContext(&PrinterSettings::GetPhysicalMargins);

    const SIZE sheet{GetDeviceCaps(dc, PHYSICALWIDTH), GetDeviceCaps(dc, PHYSICALHEIGHT)};
    if (sheet == SIZE{})
        return {};
    const POINT offset{GetDeviceCaps(dc, PHYSICALOFFSETX), GetDeviceCaps(dc, PHYSICALOFFSETY)};
    const RECT edges{offset.x, offset.y, sheet.cx - offset.x - GetDeviceCaps(dc, HORZRES),
                     sheet.cy - offset.y - GetDeviceCaps(dc, VERTRES)};
    return ConvertSides(dc, edges, DotsToHundredths);
}

RECT PrinterSettings::GetPrintableRect(HDC dc) const {
    if (!dc)
        return MeasureOnOwnContext(&PrinterSettings::GetPrintableRect);

    const RECT edges = GetPhysicalMargins(dc);
    const RECT& margins = m_choice.margins;
    const RECT beyondEdges{std::max(margins.left - edges.left, 0), std::max(margins.top - edges.top, 0),
                           std::max(margins.right - edges.right, 0), std::max(margins.bottom - edges.bottom, 0)};
    const RECT inset = ConvertSides(dc, beyondEdges, HundredthsToDots);
    return {inset.left, inset.top, GetDeviceCaps(dc, HORZRES) - inset.right, GetDeviceCaps(dc, VERTRES) - inset.bottom};
}

void PrinterSettings::PageSetup(IPrinterClient& client) {
    PAGESETUPDLGW dialog{GetActiveWindow(), m_choice.mode, m_choice.margins};
    if (PageSetupDlgW(&dialog) && AdoptFromDialog(dialog.devMode, dialog.rtMargin, "Can't open printer"))
        client.RefreshMap();
}

void PrinterSettings::Print(IPrinterClient& client) {
    const Sheet shown = GetSheet();
    PRINTDLGEXW dialog{
        .hwndOwner = client.GetFrameWindow(), .devMode = m_choice.mode, .nMaxPage = client.GetPageCount()};
    if (FAILED(PrintDlgExW(&dialog)) || dialog.dwResultAction == PD_RESULT_CANCEL)
        return;
    if (!AdoptFromDialog(dialog.devMode, m_choice.margins, "Can't open printer in do_print"))
        return;
    if (dialog.dwResultAction != PD_RESULT_PRINT)
        return;
    if (!GetSheet().IsAlike(shown))
        return TellOtherSheets(client);

    const bool printed = PrintPages(client, dialog);
    ForgetCopies();
    if (!printed)
        ShowPrintWarning(PrinterText::kNoPrinter);
}

bool PrinterSettings::Sheet::IsAlike(const Sheet& other) const {
    return paper == other.paper && orientation == other.orientation &&
           std::ranges::all_of(std::array{&RECT::left, &RECT::top, &RECT::right, &RECT::bottom},
                               [&](auto side) { return AreAlike(blank.*side, other.blank.*side); });
}

PrinterSettings::Sheet PrinterSettings::GetSheet() const {
    const RECT edges = GetPhysicalMargins(nullptr);
    const RECT& margins = m_choice.margins;
    return {GetPaperSize(),
            GetOrientation(),
            {std::max(margins.left, edges.left), std::max(margins.top, edges.top), std::max(margins.right, edges.right),
             std::max(margins.bottom, edges.bottom)}};
}

void PrinterSettings::TellOtherSheets(IPrinterClient& client) const {
    const std::vector<PrinterPaper> papers = PaperCapabilities(GetPrinter());
    const auto paper = std::ranges::find(papers, GetPaperSize(), &PrinterPaper::id);
    const std::wstring text = FillStringResource(PrinterText::kOtherSheets,
                                                 {{L"{printer}", m_choice.mode.dmDeviceName},
                                                  {L"{paper}", paper == papers.end() ? std::wstring() : paper->name},
                                                  {L"{count}", std::to_wstring(client.GetPageCount())}});
    MessageBoxW(client.GetFrameWindow(), text.c_str(), LoadStringResource(EngineText::kProgramName).c_str(),
                MB_OK | MB_ICONINFORMATION);
}

void PrinterSettings::ForgetCopies() {
    if (const auto info = GetPrinterW(GetPrinter()))
        m_choice.mode.dmCopies = info->pDevMode.dmCopies;
    m_choice.mode.dmCollate = false;
}

bool PrinterSettings::AdoptFromDialog(const DEVMODEW& mode, const RECT& margins, const char* failure) {
    // The dialog has just read what it can do.
    Choice choice{Own(ReopenPrinter(mode.dmDeviceName)), mode, margins};
    if (!choice.printer) {
        LogPrinterError(failure);
        ShowPrintWarning(PrinterText::kNoPrinter);
        return false;
    }
    if (!Adopt(std::move(choice)))
        return false;
    NotifyPrinterChanged();
    return true;
}

bool PrinterSettings::PrintPages(IPrinterClient& client, const PRINTDLGEXW& dialog) const {
    const std::vector<PRINTPAGERANGE> pages = ChosenPages(dialog, client.GetCurrentPage());
    PrinterJob job(m_choice.mode, client.GetPageSource(), LoadStringResource(PrinterText::kDocumentName));

    client.BeginPrinting();
    const bool printed = job.StartRanges(pages, m_choice.mode.dmCopies, m_choice.mode.dmCollate);
    client.EndPrinting();
    return printed;
}

void PrinterSettings::Register(IPrinterClient& client) {
    if (std::ranges::count(m_clients, &client) == 0)
        m_clients.push_back(&client);
}

void PrinterSettings::Unregister(IPrinterClient& client) {
    std::erase(m_clients, &client);
}

void PrinterSettings::NotifyPrinterChanged() {
    for (IPrinterClient* client : std::vector(m_clients))
        client->OnPrinterChanged(GetPrinter(), m_choice.mode);
}

void PrinterSettings::NotifyMarginsChanged() {
    for (IPrinterClient* client : std::vector(m_clients))
        client->OnMarginsChanged();
}
