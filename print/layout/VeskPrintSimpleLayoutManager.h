#pragma once

#include "print/layout/IPrintTaskLayoutManager.h"

/// Stacks the elements from top to bottom, page after page. Those that stand outside the flow are on every page.
class VeskPrintSimpleLayoutManager : public IPrintTaskLayoutManager {
public:
    using IPrintTaskLayoutManager::Place;
    std::shared_ptr<const IPrintTaskLayout> Place(const Private::IPrintElementContainerInt& container, HDC dc,
                                                  const IPrintPageMeasurer& measurer) override;
};
