#pragma once

#include "platform/printing/Printers.h"

namespace WTL {

/// The source of a document's pages, for a printer and for the preview. Pages are numbered from 1.
class IPrintJobInfo {
public:
    virtual ~IPrintJobInfo() = default;

    virtual void BeginPrintJob(HDC dc) = 0;

    /// `aborted` is false only when the print system has accepted the document.
    virtual void EndPrintJob(HDC dc, bool aborted) = 0;

    virtual void PrePrintPage(UINT page, HDC dc) = 0;

    /// False cancels the document.
    virtual bool PrintPage(UINT page, HDC dc) = 0;

    virtual void PostPrintPage(UINT page, HDC dc) = 0;

    /// Null when the page is printed like the one before it. `lastPage` is 0 at a document's start.
    virtual const DEVMODEW* GetNewDevModeForPage(UINT lastPage, UINT page) = 0;

    virtual bool IsValidPage(UINT page) = 0;
};

} // namespace WTL
