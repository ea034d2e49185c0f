#include "print/printer/PrinterJob.h"

#include "core/drawing/OwnedDC.h"
#include "platform/printing/PrinterContexts.h"
#include "print/printer/PrinterLog.h"

#include <stdexcept>

namespace {

void Require(bool succeeded, const char* failure) {
    if (!succeeded)
        throw std::runtime_error(failure);
}

} // namespace

PrinterJob::PrinterJob(DEVMODEW mode, WTL::IPrintJobInfo& source, std::wstring documentName)
    : m_mode(std::move(mode)), m_source(source), m_documentName(std::move(documentName)) {}

bool PrinterJob::StartRange(UINT firstPage, UINT lastPage, UINT copies, bool collate) {
    const PRINTPAGERANGE range{firstPage, lastPage};
    return StartRanges({&range, 1}, copies, collate);
}

bool PrinterJob::StartRanges(std::span<const PRINTPAGERANGE> ranges, UINT copies, bool collate) try {
    copies = std::max(copies, 1u);
    for (UINT document = 0; document < (collate ? copies : 1); ++document) {
        if (!PrintDocument(ranges, collate ? 1 : copies))
            break;
    }
    return true;
} catch (const std::exception& error) {
    LogPrinterError(error.what());
    return false;
} catch (...) {
    LogPrinterError("Can't draw the page");
    return false;
}

bool PrinterJob::PrintDocument(std::span<const PRINTPAGERANGE> ranges, UINT copiesOfPage) {
    const OwnedDC context(CreateDCW(m_mode.dmDeviceName, &m_mode));
    const HDC dc = context.get();
    const DOCINFOW document{m_documentName};
    Require(dc && StartDocW(dc, &document) > 0, "Can't start the document");

    bool isWhole = false;
    try {
        m_source.BeginPrintJob(dc);
        isWhole = PrintRanges(dc, ranges, copiesOfPage);
        Require((isWhole ? EndDoc(dc) : AbortDoc(dc)) > 0, "The print system has not accepted the document");
    } catch (...) {
        AbortDoc(dc);
        m_source.EndPrintJob(dc, true);
        throw;
    }
    m_source.EndPrintJob(dc, !isWhole);
    return isWhole;
}

bool PrinterJob::PrintRanges(HDC dc, std::span<const PRINTPAGERANGE> ranges, UINT copiesOfPage) {
    UINT lastPage = 0;
    for (const auto [first, last] : ranges) {
        for (UINT page = first; page <= last; ++page) {
            if (const DEVMODEW* mode = m_source.GetNewDevModeForPage(lastPage, page))
                Require(ResetDCW(dc, mode), "Can't change the page's settings");
            if (!m_source.IsValidPage(page))
                return true;

            for (UINT copy = 0; copy < copiesOfPage; ++copy) {
                if (!PrintPage(dc, page))
                    return false;
            }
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
