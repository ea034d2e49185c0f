#pragma once

#include "print/printer/IPrintJobInfo.h"

/// A base view in print preview, as the printer settings see it.
class IPrinterClient {
public:
    virtual ~IPrinterClient() = default;

    /// Printer, paper or orientation have been set. The handle is open until the next such call.
    virtual void OnPrinterChanged(HANDLE printer, const DEVMODEW& mode) = 0;

    /// The pages have to be laid out and shown anew.
    virtual void OnMarginsChanged() = 0;

    /// The owner of the print dialog.
    virtual HWND GetFrameWindow() const = 0;

    /// Redraws the view's map window.
    virtual void RefreshMap() = 0;

    virtual WTL::IPrintJobInfo& GetPageSource() = 0;
    virtual UINT GetPageCount() = 0;

    /// The one that the preview shows.
    virtual UINT GetCurrentPage() const = 0;

    /// Around the documents of one press of the print button, however they end.
    virtual void BeginPrinting() = 0;
    virtual void EndPrinting() = 0;
};
