#pragma once

#include "print/layout/IPrintTaskLayout.h"

#include <map>
#include <vector>

/// The layout that a layout manager writes. An element's pages are kept in the order of their first use.
class PrintTaskLayout final : public IPrintTaskLayout {
public:
    int GetPlacementCount(const VeskHidden::IPrintElement* task, int page) const override;
    RECT GetUsedRect(const VeskHidden::IPrintElement* task, int page, int index) const override;
    RECT GetOfferedRect(const VeskHidden::IPrintElement* task, int page, int index) const override;
    int GetFirstPage(const VeskHidden::IPrintElement* task) const override;
    int GetLastPage(const VeskHidden::IPrintElement* task) const override;
    int GetPageCount() const override { return m_pageCount; }

    void AddPlacement(const VeskHidden::IPrintElement* task, int page, const RECT& usedRect, const RECT& offeredRect);
    /// The later ones on the page move up. Nothing happens when there is no such placement.
    void RemovePlacement(const VeskHidden::IPrintElement* task, int page, int index);
    void SetPageCount(int count) { m_pageCount = count; }

private:
    struct Placement {
        RECT usedRect;
        RECT offeredRect;
    };
    struct Page {
        int number;
        std::vector<Placement> placements;
    };

    const Placement* Find(const VeskHidden::IPrintElement* task, int page, int index) const;

    /// Neither a task without pages nor a page without placements is kept.
    std::map<const VeskHidden::IPrintElement*, std::vector<Page>> m_tasks;
    int m_pageCount = 0;
};
