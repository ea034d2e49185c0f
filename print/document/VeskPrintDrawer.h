#pragma once

#include "print/elements/IPrintElement.h"
#include "print/printer/IPrintJobInfo.h"

class BaseViewThreadContext;

/// Lays a view's document out on the pages of the printer in use, and draws any of them. The layout is made when it is
/// first needed, and kept until something changes.
class VeskPrintDrawer final : public WTL::IPrintJobInfo {
public:
    explicit VeskPrintDrawer(BaseViewThreadContext& context) : m_context(context) {}

    /// Null for no document.
    void SetRootElement(PrintElementPtr root);
    VeskHidden::IPrintElement* GetRootElement() const { return m_root.get(); }
    void ResetLayout() { m_laidOut = false; }
    /// 0 while there is no layout.
    int GetPageCount() const;

    // Around the documents that go to a printer.
    void BeginPrinting() { SetPrinting(true); }
    void EndPrinting() { SetPrinting(false); }

    /// Whether a print system has accepted a document since the last ClearPrinted.
    bool WasPrinted() const { return m_printed; }
    void ClearPrinted() { m_printed = false; }

    void BeginPrintJob(HDC) override {}
    void EndPrintJob(HDC dc, bool aborted) override;
    void PrePrintPage(UINT page, HDC dc) override;
    /// A page beyond the last stays empty. False without a document, and when the city's file has changed meanwhile.
    bool PrintPage(UINT page, HDC dc) override;
    void PostPrintPage(UINT, HDC) override {}
    const DEVMODEW* GetNewDevModeForPage(UINT, UINT) override { return nullptr; }
    /// The first page is valid even before there is a layout.
    bool IsValidPage(UINT page) override;

private:
    void SetPrinting(bool printing);
    void TellPrinting() const;
    void LayOut(HDC dc);

    BaseViewThreadContext& m_context;
    PrintElementPtr m_root;
    bool m_laidOut = false;
    bool m_printing = false;
    bool m_printed = false;
};
