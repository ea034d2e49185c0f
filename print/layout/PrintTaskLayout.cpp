#include "print/layout/PrintTaskLayout.h"

#include <algorithm>
#include <stdexcept>

const std::vector<PrintTaskLayout::Placement>& PrintTaskLayout::PlacementsOn(const VeskHidden::IPrintElement* task,
                                                                             int page) const {
    static const std::vector<Placement> none;
    const auto found = m_tasks.find(task);
    if (found == m_tasks.end())
        return none;
    const auto entry = std::ranges::find(found->second, page, &Page::number);
    return entry == found->second.end() ? none : entry->placements;
}

PrintTaskLayout::Placement PrintTaskLayout::Get(const VeskHidden::IPrintElement* task, int page, int index) const {
    const std::vector<Placement>& placements = PlacementsOn(task, page);
    return index >= 0 && index < std::ssize(placements) ? placements[index] : Placement{};
}

int PrintTaskLayout::GetPlacementCount(const VeskHidden::IPrintElement* task, int page) const {
    return static_cast<int>(PlacementsOn(task, page).size());
}

RECT PrintTaskLayout::GetUsedRect(const VeskHidden::IPrintElement* task, int page, int index) const {
    return Get(task, page, index).usedRect;
}

RECT PrintTaskLayout::GetOfferedRect(const VeskHidden::IPrintElement* task, int page, int index) const {
    return Get(task, page, index).offeredRect;
}

int PrintTaskLayout::GetFirstPage(const VeskHidden::IPrintElement* task) const {
    const auto found = m_tasks.find(task);
    return found == m_tasks.end() ? -1 : found->second.front().number;
}

int PrintTaskLayout::GetLastPage(const VeskHidden::IPrintElement* task) const {
    const auto found = m_tasks.find(task);
    return found == m_tasks.end() ? -1 : found->second.back().number;
}

void PrintTaskLayout::AddPlacement(const VeskHidden::IPrintElement* task, int page, const RECT& usedRect,
                                   const RECT& offeredRect) {
    std::vector<Page>& pages = m_tasks[task];
    auto entry = std::ranges::find(pages, page, &Page::number);
    if (entry == pages.end())
        entry = pages.insert(pages.end(), {page, {}});
    entry->placements.push_back({usedRect, offeredRect});
}

void RenderLayoutPage(const Private::IPrintElementContainerInt& container, HDC dc, const IPrintTaskLayout& layout,
                      int page) {
    for (const PrintElementPtr& element : container.GetVisibleElements()) {
        const VeskHidden::IPrintElement* task = element.get();
        if (layout.GetPlacementCount(task, page) == 0)
            continue;

        const auto job = element->CreatePrintJob(dc);
        if (!job)
            throw std::runtime_error("a placed print element has nothing to print");
        job->BeginAnywhere();
        for (int earlier = layout.GetFirstPage(task); earlier < page; ++earlier)
            for (int i = 0; i < layout.GetPlacementCount(task, earlier); ++i)
                job->MeasurePart(dc, layout.GetOfferedRect(task, earlier, i));
        for (int i = 0; i < layout.GetPlacementCount(task, page); ++i)
            job->PrintPart(dc, layout.GetOfferedRect(task, page, i));
    }
}
