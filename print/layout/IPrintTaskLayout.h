#pragma once

#include "print/elements/IPrintElement.h"

/// Where a container's elements stand on its pages. An element has any number of placements on a page, each with the
/// rectangle that was offered to its part and the one that the part has used. All are pixels of the page.
class IPrintTaskLayout {
public:
    virtual ~IPrintTaskLayout() = default;

    virtual int GetPlacementCount(const VeskHidden::IPrintElement* task, int page) const = 0;
    // An empty rectangle for a placement that there is not.
    virtual RECT GetUsedRect(const VeskHidden::IPrintElement* task, int page, int index) const = 0;
    virtual RECT GetOfferedRect(const VeskHidden::IPrintElement* task, int page, int index) const = 0;

    // -1 for an element that has no placement.
    virtual int GetFirstPage(const VeskHidden::IPrintElement* task) const = 0;
    virtual int GetLastPage(const VeskHidden::IPrintElement* task) const = 0;

    virtual int GetPageCount() const = 0;
};

/// Draws the visible elements of one page. Their earlier parts are passed over by measuring.
void RenderLayoutPage(const Private::IPrintElementContainerInt& container, HDC dc, const IPrintTaskLayout& layout,
                      int page);
