#pragma once

#include "platform/drawing/Metafiles.h"
#include "platform/printing/Printers.h"
#include "platform/windows/WindowObject.h"

#include <memory>

class BaseViewThreadContext;
class PrintElementHilighter;

/// Shows one page of the view's document at a time, fitted into the window. The scroll bar and the wheel turn pages.
/// The document's elements draw over the page, and get its mouse messages and its context menu.
class VeskPrintPreviewView final : public WindowObject {
public:
    VeskPrintPreviewView(BaseViewThreadContext& context, HWND parent);
    ~VeskPrintPreviewView() override;

    /// Shows the first page. Without a printer there is none to show.
    void StartPreview();
    void StopPreview();

    /// Draws the page anew; a page beyond the last gives the last one, and one below 1 changes nothing.
    void SetPage(int page, bool moveScrollBar = true);
    /// 0 before the first page.
    int GetCurrentPage() const;
    int GetPageCount() const;

    void SetPrinter(HANDLE printer, const DEVMODEW& mode);
    /// Draws the current page anew, now or at the next idle moment.
    void Refresh();
    void MarkForRefresh();

    PrintElementHilighter& GetHighlighter() const;

    // The page in the window, and in pixels of the printer.
    RECT GetPageRectOnScreen() const;
    RECT GetPageSize() const;
    POINT PageToClient(POINT point) const;
    RECT PageToClient(const RECT& rect) const;
    POINT ClientToPage(POINT point) const;
    RECT ClientToPage(const RECT& rect) const;

private:
    class IdleRefresh;

    struct MetafileDeleter {
        void operator()(HENHMETAFILE metafile) const { DeleteEnhMetaFile(metafile); }
    };
    using Metafile = std::unique_ptr<std::remove_pointer_t<HENHMETAFILE>, MetafileDeleter>;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    Metafile DrawPage(int page) const;
    void OnPaint();

    BaseViewThreadContext& m_context;
    std::unique_ptr<PrintElementHilighter> m_highlighter;
    std::unique_ptr<IdleRefresh> m_idleRefresh;
    Metafile m_metafile;
    int m_page = 0;
    bool m_started = false;
};
