#pragma once

#include "print/layout/IPrintTaskLayoutManager.h"
#include "print/layout/PrintTaskLayout.h"

#include <vector>

/// Places the elements of one container on one page after the other, and keeps what is still free on the last.
class PagePlacer {
public:
    /// Starts the first page. The gap is what lies between two elements, in hundredths of a millimetre.
    PagePlacer(const Private::IPrintElementContainerInt& container, HDC dc, const IPrintPageMeasurer& measurer,
               int gap);

    /// The elements of the flow.
    const std::vector<PrintElementPtr>& GetBody() const { return m_body; }

    HDC GetDC() const { return m_dc; }
    int GetGap() const { return m_gap; }
    const RECT& GetFree() const { return m_free; }
    bool IsPageFull() const { return m_free.top >= m_free.bottom; }
    /// Whether waiting for the next page gives more room than there is here.
    bool IsNextPageHigher();

    void StartPage();
    /// The whole element under what is there, on as many pages as it needs.
    void PlaceAcross(const PrintElementPtr& element);
    /// A part of an element on this page. What is free starts below it.
    void Add(const VeskHidden::IPrintElement* element, const RECT& usedRect, const RECT& offeredRect);

    std::shared_ptr<const IPrintTaskLayout> Finish();

private:
    void Sort(const Private::IPrintElementContainerInt& container);
    /// Shrinks the area by the elements that stand outside the flow.
    RECT PlaceDecorations(int page, bool keep);
    std::shared_ptr<VeskHidden::IElementPrintJob> Begin(VeskHidden::IPrintElement& element);

    HDC m_dc;
    const IPrintPageMeasurer& m_measurer;
    int m_gap;
    std::vector<PrintElementPtr> m_top;
    std::vector<PrintElementPtr> m_bottom;
    std::vector<PrintElementPtr> m_body;
    std::shared_ptr<PrintTaskLayout> m_layout = std::make_shared<PrintTaskLayout>();
    int m_page = 0;
    RECT m_free{};
};
