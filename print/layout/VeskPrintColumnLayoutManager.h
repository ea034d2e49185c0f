#pragma once

#include "print/layout/VeskPrintSimpleLayoutManager.h"

/// Puts the elements into columns that end at nearly the same height. Fewer columns stay when the narrowest element
/// does not fit; a single one is the simple layout.
class VeskPrintColumnLayoutManager final : public VeskPrintSimpleLayoutManager {
public:
    explicit VeskPrintColumnLayoutManager(int columnCount) : m_columnCount(columnCount) {}

    int GetColumnCount() const { return m_columnCount; }
    /// A number below 1 changes nothing.
    void SetColumnCount(int count) {
        if (count > 0)
            m_columnCount = count;
    }

    using IPrintTaskLayoutManager::Place;
    std::shared_ptr<const IPrintTaskLayout> Place(Private::IPrintElementContainerInt& container, HDC dc,
                                                  const IPrintPageMeasurer& measurer) override;

private:
    int m_columnCount;
};
