#pragma once

#include "platform/windows/WindowObject.h"

#include <memory>

class BaseViewThreadContext;
class PageScroller;
class PagePictureCache;
class PrintElementHilighter;

/// Shows one page of the view's document at a time, fitted into the window. The scroll bar and the wheel turn pages.
/// The document's elements draw over the page, and get its mouse messages and its context menu. What they throw is
/// logged; a page that could not be drawn to its end shows as far as it goes.
class VeskPrintPreviewView final : public WindowObject {
public:
    VeskPrintPreviewView(BaseViewThreadContext& context, HWND parent);
    ~VeskPrintPreviewView() override;

    /// Shows the first page. Without a printer there is none to show.
    void StartPreview();
    void StopPreview();

    /// Draws the page anew; a page beyond the last gives the last one, and one below 1 changes nothing.
    void SetPage(int page);
    /// 0 before the first page.
    int GetCurrentPage() const { return m_pageNumber; }
    int GetPageCount() const;

    /// Draws the current page anew, now or at the next idle moment.
    void Refresh() { SetPage(m_pageNumber); }
    void MarkForRefresh();

    /// The screen that pages are drawn for, in its own pixels: finer pictures than it has room for show no more. When
    /// it changes, the page is drawn anew.
    SIZE GetScreen() const { return m_screen; }

    PrintElementHilighter& GetHighlighter() const { return *m_highlighter; }

    // Where the sheet is in the window, and how points of the two convert. The page's are pixels of the printer from
    // the corner of its printable area, as the elements are placed.
    RECT GetPageRectOnScreen() const;
    POINT PageToClient(POINT point) const;
    RECT PageToClient(const RECT& rect) const;
    POINT ClientToPage(POINT point) const;
    RECT ClientToPage(const RECT& rect) const;

private:
    class IdleRefresh;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnPaint();
    bool OnPageMouse(UINT message, WPARAM wParam, LPARAM lParam) const;
    void ShowPageMenu(POINT point) const;

    RECT GetSheet() const;

    /// Null when the document's root is no such element, or no page is shown.
    template <class Interface>
    Interface* FindRoot() const;

    BaseViewThreadContext& m_context;
    std::unique_ptr<PrintElementHilighter> m_highlighter;
    std::unique_ptr<IdleRefresh> m_idleRefresh;
    std::unique_ptr<PageScroller> m_scroller;
    std::unique_ptr<PagePictureCache> m_page;
    SIZE m_screen{};
    int m_pageNumber = 0;
    bool m_started = false;
};
