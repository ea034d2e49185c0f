#pragma once

#include "platform/printing/PrintDialogs.h"
#include "print/printer/IPrintJobInfo.h"

#include <span>

/// Prints pages of a source, and returns when the print system has them. It makes the copies itself: collated ones as
/// a document each, others by repeating every page.
class PrinterJob {
public:
    /// The source must outlive the job.
    PrinterJob(DEVMODEW mode, WTL::IPrintJobInfo& source, std::wstring documentName);

    /// False, after logging why, when a document could not be started, drawn or submitted; it is then aborted and no
    /// further copy is tried. A source that cancels is no failure. A page that is not valid ends its document.
    bool StartRanges(std::span<const PRINTPAGERANGE> ranges, UINT copies, bool collate);
    bool StartRange(UINT firstPage, UINT lastPage, UINT copies, bool collate);

private:
    /// These answer false when the source has cancelled, and throw at a failure.
    bool PrintDocument(std::span<const PRINTPAGERANGE> ranges, UINT copiesOfPage);
    bool PrintRanges(HDC dc, std::span<const PRINTPAGERANGE> ranges, UINT copiesOfPage);
    bool PrintPage(HDC dc, UINT page);

    const DEVMODEW m_mode;
    WTL::IPrintJobInfo& m_source;
    const std::wstring m_documentName;
};
