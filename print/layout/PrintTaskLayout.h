#pragma once

#include "print/layout/IPrintTaskLayout.h"

#include <map>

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

    const std::vector<Placement>& PlacementsOn(const VeskHidden::IPrintElement* task, int page) const;
    Placement Get(const VeskHidden::IPrintElement* task, int page, int index) const;

    /// No task is without pages.
    std::map<const VeskHidden::IPrintElement*, std::vector<Page>> m_tasks;
    int m_pageCount = 0;
};
