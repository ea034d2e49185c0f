#include "print/printer/PrinterJob.h"

#include "core/drawing/OwnedDC.h"
#include "platform/printing/PrinterContexts.h"
#include "print/printer/PrintProgress.h"
#include "print/printer/PrinterLog.h"

#include <algorithm>
#include <stdexcept>

namespace {

constexpr UINT kMostCopies = 999;

void Require(bool succeeded, const char* failure) {
    if (!succeeded)
        throw std::runtime_error(failure);
}

UINT CountPages(std::span<const PRINTPAGERANGE> ranges) {
    UINT count = 0;
    for (const auto [first, last] : ranges)
        count += last < first ? 0 : last - first + 1;
    return count;
}

} // namespace

PrinterJob::PrinterJob(DEVMODEW mode, WTL::IPrintJobInfo& source, std::wstring documentName)
    : m_mode(std::move(mode)), m_source(source), m_documentName(std::move(documentName)) {}

bool PrinterJob::StartRange(UINT firstPage, UINT lastPage, UINT copies, bool collate) {
    const PRINTPAGERANGE range{firstPage, lastPage};
    return StartRanges({&range, 1}, copies, collate);
}

bool PrinterJob::StartRanges(std::span<const PRINTPAGERANGE> ranges, UINT copies, bool collate) try {
    m_mode.dmFields |= DM_COPIES | DM_COLLATE;
    m_mode.dmCopies = static_cast<short>(std::clamp(copies, 1u, kMostCopies));
    m_mode.dmCollate = collate;
    PrintDocument(ranges);
    return true;
} catch (const std::exception& error) {
    LogPrinterError(error.what());
    return false;
} catch (...) {
    LogPrinterError("Can't draw the page");
    return false;
}

void PrinterJob::PrintDocument(std::span<const PRINTPAGERANGE> ranges) {
    const OwnedDC context(CreateDCW(m_mode.dmDeviceName, &m_mode));
    const HDC dc = context.get();
    const DOCINFOW document{m_documentName};
    Require(dc && StartDocW(dc, &document) > 0, "Can't start the document");

    bool isPrinted = false;
    try {
        PrintProgress progress(CountPages(ranges));
        m_source.BeginPrintJob(dc);
        isPrinted = PrintRanges(dc, ranges, progress) && Submit(dc, progress);
        if (!isPrinted)
            AbortDoc(dc);
    } catch (...) {
        AbortDoc(dc);
        m_source.EndPrintJob(dc, true);
        throw;
    }
    m_source.EndPrintJob(dc, !isPrinted);
}

bool PrinterJob::Submit(HDC dc, PrintProgress& progress) {
    SetAbortProc(dc, [&progress] { return progress.BeginSending(); });
    const bool isAccepted = progress.BeginSending() && EndDoc(dc) > 0;
    Require(isAccepted || progress.IsCancelled(), "The print system has not accepted the document");
    return isAccepted;
}

bool PrinterJob::PrintRanges(HDC dc, std::span<const PRINTPAGERANGE> ranges, PrintProgress& progress) {
    UINT lastPage = 0;
    for (const auto [first, last] : ranges) {
        for (UINT page = first; page <= last; ++page) {
            if (const DEVMODEW* mode = m_source.GetNewDevModeForPage(lastPage, page))
                Require(ResetDCW(dc, mode), "Can't change the page's settings");
            if (!m_source.IsValidPage(page))
                return true;
            if (!progress.BeginPage() || !PrintPage(dc, page))
                return false;
            lastPage = page;
        }
    }
    return true;
}

bool PrinterJob::PrintPage(HDC dc, UINT page) {
    Require(StartPage(dc) > 0, "Can't start the page");
    m_source.PrePrintPage(page, dc);
    const bool goesOn = m_source.PrintPage(page, dc);
    m_source.PostPrintPage(page, dc);
    Require(EndPage(dc) > 0, "Can't end the page");
    return goesOn;
}
