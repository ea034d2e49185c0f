#pragma once

#include "print/layout/IPrintTaskLayout.h"

/// Says how much of each page may be filled.
class IPrintPageMeasurer {
public:
    virtual ~IPrintPageMeasurer() = default;

    virtual RECT GetPageRect(int page) const = 0;
};

/// A way to put the elements of a container on pages.
class IPrintTaskLayoutManager {
public:
    virtual ~IPrintTaskLayoutManager() = default;

    virtual std::shared_ptr<const IPrintTaskLayout> Place(const Private::IPrintElementContainerInt& container, HDC dc,
                                                          const IPrintPageMeasurer& measurer) = 0;

    /// The first page has an area of its own unless that is empty.
    std::shared_ptr<const IPrintTaskLayout> Place(const Private::IPrintElementContainerInt& container, HDC dc,
                                                  const RECT& pageRect, const RECT& firstPageRect);
};
