#pragma once

#include "print/layout/VeskPrintColumnLayoutManager.h"

class PrintElementSet;

/// What the containers among the print elements are built of.
namespace print_impl {

class PrintElementContainerImpl : public Private::IPrintElementContainerInt {
public:
    int AddElement(PrintElementPtr element, bool visible) override;
    void SetElementVisible(int index, bool visible) override;
    bool IsElementVisible(int index) const override;
    PrintElementPtr GetElement(int index) const override;
    int GetElementCount() const override { return static_cast<int>(m_entries.size()); }

protected:
    struct Entry {
        PrintElementPtr element;
        bool visible;
    };

    void CheckIndex(int index) const;

    std::vector<Entry> m_entries;
};

/// A container that is placed by a layout manager and printed page by page, each page being a part. Its passes are
/// independent of each other.
class PrintElementAndJobImpl : public VeskHidden::IPrintElement,
                               public PrintElementContainerImpl,
                               public Private::IPrintElementLayoutManagerInt,
                               public std::enable_shared_from_this<PrintElementAndJobImpl> {
public:
    /// As wide as its widest visible element that does not span the whole width; that width when there is none.
    int GetWidth(HDC dc, int availableWidth) override;
    std::shared_ptr<VeskHidden::IElementPrintJob> CreatePrintJob(HDC dc) override;

    void Place(HDC dc, const RECT& pageRect, const RECT& firstPageRect) override;
    int GetPageCount() const override;
    std::shared_ptr<const IPrintTaskLayout> GetTaskLayout() const override { return m_taskLayout; }
    IPrintTaskLayoutManager* GetLayoutManager() const override { return m_layoutManager.get(); }
    void OnPlaced() override {}

protected:
    /// Chooses how the elements are laid out, before every placement.
    virtual void PrepareLayoutManager(HDC dc, const RECT& pageRect) = 0;
    void SetLayoutManager(std::shared_ptr<IPrintTaskLayoutManager> manager) { m_layoutManager = std::move(manager); }

    /// Draws a page of the last placement, or only says what it uses of the area.
    virtual RECT RenderPage(HDC dc, int page, const RECT& area, bool draw);

private:
    class Job;

    std::shared_ptr<IPrintTaskLayoutManager> m_layoutManager;
    std::shared_ptr<const IPrintTaskLayout> m_taskLayout;
};

/// Lays its elements out in as many columns as their widths allow, until the user chooses a number.
class PrintElementAndJobWithColumnLayoutImpl : public PrintElementAndJobImpl,
                                               public Private::IPopupMenuFiller,
                                               public Private::IAutoColumnLayoutManagerInt {
public:
    /// The set, whose layout changes with the columns, must outlive the element.
    explicit PrintElementAndJobWithColumnLayoutImpl(PrintElementSet& elementSet) : m_elementSet(elementSet) {}

    /// Offers the possible numbers of columns.
    void FillMenu(VeskCore::IControlSet& menu, POINT point, const RECT& windowRect, const RECT& pageRect,
                  int relativePage) override;
    void SetColumnsFixed(bool fixed) override { m_columnsFixed = fixed; }

protected:
    PrintElementSet& GetElementSet() const { return m_elementSet; }

    void PrepareLayoutManager(HDC dc, const RECT& pageRect) override;

private:
    PrintElementSet& m_elementSet;
    const std::shared_ptr<VeskPrintColumnLayoutManager> m_columns = std::make_shared<VeskPrintColumnLayoutManager>(1);
    int m_possibleColumns = 0;
    bool m_columnsFixed = false;
};

/// Passes the preview's context menu on to the elements that stand under the point.
class PrintElementContainerPopupMenuFillerImpl : public PrintElementAndJobImpl, public Private::IPopupMenuFiller {
public:
    void FillMenu(VeskCore::IControlSet& menu, POINT point, const RECT& windowRect, const RECT& pageRect,
                  int relativePage) override;

protected:
    /// One place of an element on a page, there and in the preview's window.
    struct Placement {
        PrintElementPtr element;
        RECT windowRect;
        RECT pageRect;
        int index;
    };

    /// Of the visible elements, in their order. The rectangles are one place of the page, in the preview's window and
    /// on the page.
    std::vector<Placement> GetPlacements(int page, const RECT& windowRect, const RECT& pageRect) const;
};

} // namespace print_impl
