#include "print/layout/PagePlacer.h"

#include "platform/Rect.h"
#include "platform/drawing/Drawing.h"
#include "print/layout/PaperLengths.h"

#include <algorithm>

PagePlacer::PagePlacer(Private::IPrintElementContainerInt& container, HDC dc, const IPrintPageMeasurer& measurer,
                       int gap)
    : m_dc(dc), m_measurer(measurer), m_gap(HundredthsToDots(gap, GetDeviceCaps(dc, LOGPIXELSY))) {
    Sort(container);
    StartPage();
}

void PagePlacer::Sort(Private::IPrintElementContainerInt& container) {
    for (int index = 0; index < container.GetElementCount(); ++index) {
        if (!container.IsElementVisible(index))
            continue;
        PrintElementPtr element = container.GetElement(index);
        const auto* properties = dynamic_cast<const Private::IPrintElementPropertiesInt*>(element.get());
        const bool isFixed = properties && properties->IsFixed();
        auto& list = isFixed && properties->IsAtTop() ? m_top : isFixed && properties->IsAtBottom() ? m_bottom : m_body;
        list.push_back(std::move(element));
    }
}

void PagePlacer::StartPage() {
    m_free = PlaceDecorations(++m_page, true);
}

RECT PagePlacer::PlaceDecorations(int page, bool keep) {
    RECT area = m_measurer.GetPageRect(page);
    const auto place = [&](const PrintElementPtr& element) {
        const auto job = element->CreatePrintJob(m_dc);
        if (!job)
            return 0;
        const RECT used = job->MeasurePart(m_dc, area);
        if (keep)
            m_layout->AddPlacement(element.get(), page, used, area);
        return static_cast<int>(Height(used)) + m_gap;
    };
    for (const PrintElementPtr& element : m_top)
        area.top += place(element);
    for (const PrintElementPtr& element : m_bottom)
        area.bottom -= place(element);
    return area;
}

void PagePlacer::PlaceAcross(const PrintElementPtr& element) {
    if (auto* container = dynamic_cast<Private::IPrintElementLayoutManagerInt*>(element.get()))
        container->Place(m_dc, PlaceDecorations(m_page + 1, false), m_free);
    const auto job = element->CreatePrintJob(m_dc);
    while (job) {
        const RECT used = job->MeasurePart(m_dc, m_free);
        if (!IsRectEmpty(&used)) {
            m_layout->AddPlacement(element.get(), m_page, used, m_free);
            m_free.top += Height(used) + m_gap;
        }
        if (!job->HasMore())
            break;
        StartPage();
    }
}

std::shared_ptr<const IPrintTaskLayout> PagePlacer::Finish() {
    int pages = m_top.empty() && m_bottom.empty() ? 0 : 1;
    for (const PrintElementPtr& element : m_body)
        pages = std::max(pages, m_layout->GetLastPage(element.get()));
    m_layout->SetPageCount(pages);
    return m_layout;
}
