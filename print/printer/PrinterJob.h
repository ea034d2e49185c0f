#pragma once

#include "platform/printing/PrintDialogs.h"
#include "print/printer/IPrintJobInfo.h"

#include <span>

class PrintProgress;

/// Prints pages of a source as one document, and returns when the print system, which makes the copies, has them. The
/// user sees the progress, and can cancel.
class PrinterJob {
public:
    /// The source must outlive the job.
    PrinterJob(DEVMODEW mode, WTL::IPrintJobInfo& source, std::wstring documentName);

    /// False, after logging why, when the document could not be started, drawn or submitted; it is then aborted. To be
    /// cancelled, by the source or the user, is no failure. A page that is not valid ends the document.
    bool StartRanges(std::span<const PRINTPAGERANGE> ranges, UINT copies, bool collate);
    bool StartRange(UINT firstPage, UINT lastPage, UINT copies, bool collate);

private:
    void PrintDocument(std::span<const PRINTPAGERANGE> ranges);

    /// These answer false when the document is cancelled, and throw at a failure.
    bool PrintRanges(HDC dc, std::span<const PRINTPAGERANGE> ranges, PrintProgress& progress);
    bool PrintPage(HDC dc, UINT page);
    static bool Submit(HDC dc, PrintProgress& progress);

    DEVMODEW m_mode;
    WTL::IPrintJobInfo& m_source;
    const std::wstring m_documentName;
};
