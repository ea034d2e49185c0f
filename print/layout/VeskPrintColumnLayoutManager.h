#pragma once

#include "print/layout/VeskPrintSimpleLayoutManager.h"

/// Puts the elements into columns that end at nearly the same height. An element that is wider than a column spans them
/// all. When not even the narrowest fits, fewer columns stay; a single one is the simple layout.
class VeskPrintColumnLayoutManager final : public VeskPrintSimpleLayoutManager {
public:
    explicit VeskPrintColumnLayoutManager(int columnCount) : m_columnCount(columnCount) {}

    int GetColumnCount() const { return m_columnCount; }
    /// A number below 1 changes nothing.
    void SetColumnCount(int count) {
        if (count > 0)
            m_columnCount = count;
    }

    /// Between two columns, in pixels.
    static int GetColumnGap(HDC dc);

    using IPrintTaskLayoutManager::Place;
    std::shared_ptr<const IPrintTaskLayout> Place(const Private::IPrintElementContainerInt& container, HDC dc,
                                                  const IPrintPageMeasurer& measurer) override;

private:
    int m_columnCount;
};
