#pragma once

#include "print/layout/IPrintTaskLayoutManager.h"
#include "print/layout/PrintTaskLayout.h"

#include <vector>

/// Places the elements of one container on one page after the other, and keeps what is still free on the last.
class PagePlacer {
public:
    /// Starts the first page. The gap is what lies between two elements, in hundredths of a millimetre.
    PagePlacer(Private::IPrintElementContainerInt& container, HDC dc, const IPrintPageMeasurer& measurer, int gap);

    /// The elements of the flow.
    const std::vector<PrintElementPtr>& GetBody() const { return m_body; }

    /// The whole element under what is there, on as many pages as it needs.
    void PlaceAcross(const PrintElementPtr& element);
    void StartPage();

    bool IsPageFull() const { return m_free.top >= m_free.bottom; }
    const RECT& GetFree() const { return m_free; }
    int GetPage() const { return m_page; }
    PrintTaskLayout& GetLayout() const { return *m_layout; }

    std::shared_ptr<const IPrintTaskLayout> Finish();

private:
    void Sort(Private::IPrintElementContainerInt& container);
    /// Shrinks the area by the elements that stand outside the flow.
    RECT PlaceDecorations(int page, bool keep);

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
