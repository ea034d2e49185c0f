#include "print/layout/PrintTaskLayout.h"

#include <algorithm>
#include <stdexcept>

const PrintTaskLayout::Placement* PrintTaskLayout::Find(const VeskHidden::IPrintElement* task, int page,
                                                        int index) const {
    const auto found = m_tasks.find(task);
    if (found == m_tasks.end() || index < 0)
        return nullptr;
    const auto entry = std::ranges::find(found->second, page, &Page::number);
    if (entry == found->second.end() || index >= std::ssize(entry->placements))
        return nullptr;
    return &entry->placements[index];
}

int PrintTaskLayout::GetPlacementCount(const VeskHidden::IPrintElement* task, int page) const {
    const auto found = m_tasks.find(task);
    if (found == m_tasks.end())
        return 0;
    const auto entry = std::ranges::find(found->second, page, &Page::number);
    return entry == found->second.end() ? 0 : static_cast<int>(entry->placements.size());
}

RECT PrintTaskLayout::GetUsedRect(const VeskHidden::IPrintElement* task, int page, int index) const {
    const Placement* placement = Find(task, page, index);
    return placement ? placement->usedRect : RECT{};
}

RECT PrintTaskLayout::GetOfferedRect(const VeskHidden::IPrintElement* task, int page, int index) const {
    const Placement* placement = Find(task, page, index);
    return placement ? placement->offeredRect : RECT{};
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

void PrintTaskLayout::RemovePlacement(const VeskHidden::IPrintElement* task, int page, int index) {
    if (!Find(task, page, index))
        return;
    std::vector<Page>& pages = m_tasks[task];
    const auto entry = std::ranges::find(pages, page, &Page::number);
    entry->placements.erase(entry->placements.begin() + index);
    if (entry->placements.empty())
        pages.erase(entry);
    if (pages.empty())
        m_tasks.erase(task);
}

RECT RenderLayoutPage(Private::IPrintElementContainerInt& container, HDC dc, const IPrintTaskLayout& layout, int page,
                      bool draw) {
    RECT covered{-1, -1, 0, 0};
    for (int index = 0; index < container.GetElementCount(); ++index) {
        if (!container.IsElementVisible(index))
            continue;
        const PrintElementPtr element = container.GetElement(index);
        const VeskHidden::IPrintElement* task = element.get();
        if (layout.GetPlacementCount(task, page) == 0)
            continue;

        const auto job = element->CreatePrintJob(dc);
        if (!job)
            throw std::runtime_error("a placed print element has nothing to print");
        for (int earlier = layout.GetFirstPage(task); earlier < page; ++earlier)
            for (int i = 0; i < layout.GetPlacementCount(task, earlier); ++i)
                job->MeasurePart(dc, layout.GetOfferedRect(task, earlier, i));

        for (int i = 0; i < layout.GetPlacementCount(task, page); ++i) {
            const RECT used = layout.GetUsedRect(task, page, i);
            const RECT offered = layout.GetOfferedRect(task, page, i);
            draw ? job->PrintPart(dc, offered) : job->MeasurePart(dc, offered);
            covered = {covered.left == -1 ? used.left : std::min(covered.left, used.left),
                       covered.top == -1 ? used.top : std::min(covered.top, used.top),
                       std::max(covered.right, used.right), std::max(covered.bottom, used.bottom)};
        }
    }
    return covered;
}
