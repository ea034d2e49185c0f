#include "print/layout/PagePlacer.h"

#include "platform/Rect.h"
#include "platform/drawing/Drawing.h"
#include "print/layout/PaperLengths.h"

#include <algorithm>

namespace {

/// What stands outside the flow leaves it this much of a page, or is left out itself.
constexpr int kLeastFlow = 500;

} // namespace

PagePlacer::PagePlacer(const Private::IPrintElementContainerInt& container, HDC dc, const IPrintPageMeasurer& measurer,
                       int gap)
    : m_dc(dc), m_measurer(measurer), m_gap(HundredthsToDots(gap, GetDeviceCaps(dc, LOGPIXELSY))) {
    Sort(container);
    StartPage();
}

void PagePlacer::Sort(const Private::IPrintElementContainerInt& container) {
    for (PrintElementPtr& element : container.GetVisibleElements()) {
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
    const int leastFlow = HundredthsToDots(kLeastFlow, GetDeviceCaps(m_dc, LOGPIXELSY));
    const auto place = [&](const PrintElementPtr& element) {
        const auto job = element->CreatePrintJob(m_dc);
        if (!job)
            return 0;
        job->BeginAnywhere();
        const RECT used = job->MeasurePart(m_dc, area);
        const int taken = Height(used) + m_gap;
        if (taken + leastFlow > Height(area))
            return 0;
        if (keep)
            m_layout->AddPlacement(element.get(), page, used, area);
        return taken;
    };
    for (const PrintElementPtr& element : m_top)
        area.top += place(element);
    for (const PrintElementPtr& element : m_bottom)
        area.bottom -= place(element);
    return area;
}

bool PagePlacer::IsNextPageHigher() {
    const RECT next = PlaceDecorations(m_page + 1, false);
    return Height(m_free) < Height(next);
}

void PagePlacer::Add(const VeskHidden::IPrintElement* element, const RECT& usedRect, const RECT& offeredRect) {
    m_layout->AddPlacement(element, m_page, usedRect, offeredRect);
    m_free.top = std::max<int>(m_free.top, usedRect.bottom + m_gap);
}

std::shared_ptr<VeskHidden::IElementPrintJob> PagePlacer::Begin(VeskHidden::IPrintElement& element) {
    if (auto* container = dynamic_cast<Private::IPrintElementLayoutManagerInt*>(&element))
        container->Place(m_dc, PlaceDecorations(m_page + 1, false), m_free);
    return element.CreatePrintJob(m_dc);
}

void PagePlacer::PlaceAcross(const PrintElementPtr& element) {
    if (IsPageFull())
        StartPage();
    auto job = Begin(*element);
    if (!job)
        return;

    RECT used = job->MeasurePart(m_dc, m_free);
    if (IsRectEmpty(&used) && job->HasMore()) {
        if (IsNextPageHigher()) {
            StartPage();
            job = Begin(*element);
        }
        job->BeginAnywhere();
        used = job->MeasurePart(m_dc, m_free);
    }
    while (!IsRectEmpty(&used)) {
        Add(element.get(), used, m_free);
        if (!job->HasMore())
            return;
        StartPage();
        used = job->MeasurePart(m_dc, m_free);
    }
}

std::shared_ptr<const IPrintTaskLayout> PagePlacer::Finish() {
    int pages = m_top.empty() && m_bottom.empty() ? 0 : 1;
    for (const PrintElementPtr& element : m_body)
        pages = std::max(pages, m_layout->GetLastPage(element.get()));
    m_layout->SetPageCount(pages);
    return m_layout;
}
