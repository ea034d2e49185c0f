#pragma once

#include "platform/Types.h"

#include <memory>
#include <vector>

// A printed document is a tree of elements: some print themselves, others hold further ones and lay them out. What an
// element can do beyond the plain two interfaces is found with a dynamic cast to one of the others.
//
// All lengths and places are pixels of the context, or of the page where a rectangle says so. Pages count from 1.
// Failures are exceptions. Everything here belongs to the UI thread.

struct IUnknown;
template <class T>
class ComPtr;

namespace VeskCore {
struct IControlSet;
}

class IPrintTaskLayout;
class IPrintTaskLayoutManager;

namespace VeskHidden {

/// One pass through an element, part by part. An element may decline to begin in a low area: it then takes nothing of
/// it, and has more.
class IElementPrintJob {
public:
    virtual ~IElementPrintJob() = default;

    /// From now on it declines nothing, since no higher area will come.
    virtual void BeginAnywhere() {}

    /// Draws the next part into the area, and gives what it has taken of that.
    virtual RECT PrintPart(HDC dc, const RECT& area) = 0;
    /// The same without drawing: the pass goes on just as far.
    virtual RECT MeasurePart(HDC dc, const RECT& area) = 0;
    virtual bool HasMore() const = 0;
};

class IPrintElement {
public:
    virtual ~IPrintElement() = default;

    /// The width that it needs where so much is available. An element that spans any width gives that back.
    virtual int GetWidth(HDC dc, int availableWidth) = 0;

    /// A new pass from the element's beginning; null when there is nothing to print. It must not outlive the element.
    virtual std::shared_ptr<IElementPrintJob> CreatePrintJob(HDC dc) = 0;
};

} // namespace VeskHidden

using PrintElementPtr = std::shared_ptr<VeskHidden::IPrintElement>;

namespace Private {

/// Elements in a fixed order. One that is not visible keeps its place, and is neither laid out nor drawn.
class IPrintElementContainerInt {
public:
    virtual ~IPrintElementContainerInt() = default;

    /// Its index; -1 when the container takes none from outside.
    virtual int AddElement(PrintElementPtr element, bool visible) = 0;

    // These throw std::runtime_error for an index that is out of range.
    virtual void SetElementVisible(int index, bool visible) = 0;
    virtual bool IsElementVisible(int index) const = 0;
    virtual PrintElementPtr GetElement(int index) const = 0;

    virtual int GetElementCount() const = 0;

    std::vector<PrintElementPtr> GetVisibleElements() const {
        std::vector<PrintElementPtr> elements;
        for (int index = 0; index < GetElementCount(); ++index)
            if (IsElementVisible(index))
                elements.push_back(GetElement(index));
        return elements;
    }
};

/// A container that puts its elements on pages.
class IPrintElementLayoutManagerInt {
public:
    virtual ~IPrintElementLayoutManagerInt() = default;

    /// The first page may have less room than the others; an empty rectangle says that it has as much.
    virtual void Place(HDC dc, const RECT& pageRect, const RECT& firstPageRect) = 0;

    // Of the last placement: 0 and null before the first.
    virtual int GetPageCount() const = 0;
    virtual std::shared_ptr<const IPrintTaskLayout> GetTaskLayout() const = 0;

    /// Null before the first placement.
    virtual IPrintTaskLayoutManager* GetLayoutManager() const = 0;

    /// The document's root is told when it has been placed.
    virtual void OnPlaced() = 0;
};

/// Adds commands to the context menu of the preview.
class IPopupMenuFiller {
public:
    virtual ~IPopupMenuFiller() = default;

    /// The point and `windowRect`, where the element stands, are in the preview's window; `pageRect` is the same place
    /// on the page. The page counts from the element's first.
    virtual void FillMenu(VeskCore::IControlSet& menu, POINT point, const RECT& windowRect, const RECT& pageRect,
                          int relativePage) = 0;
};

class IAutoColumnLayoutManagerInt {
public:
    virtual ~IAutoColumnLayoutManagerInt() = default;

    /// Whether the number of columns stays as it is, in place of following from the widths.
    virtual void SetColumnsFixed(bool fixed) = 0;
};

/// An element that is alive in the preview.
class IPreviewActiveElementInt {
public:
    virtual ~IPreviewActiveElementInt() = default;

    /// Draws over the picture of the page. The rectangles are those of the element's placement of that index on the
    /// page, in the preview's window and on the page.
    virtual void DrawPreviewOverlay(HDC dc, const RECT& windowRect, const RECT& pageRect, int page, int placement) = 0;

    /// True when it has dealt with the preview window's mouse message.
    virtual bool HandlePreviewMouse(UINT message, WPARAM wParam, LPARAM lParam, const RECT& windowRect,
                                    const RECT& pageRect, int page, int placement) = 0;

    /// On while pages go to a printer.
    virtual void SetPrinting(bool printing) = 0;
};

/// An element with commands for the preview's ribbon. They are the same objects each time.
class IPrintPreviewCustomCommandOwner {
public:
    virtual ~IPrintPreviewCustomCommandOwner() = default;

    virtual int GetCustomCommandCount() const = 0;
    /// Throws std::runtime_error for an index that is out of range.
    virtual ComPtr<IUnknown> GetCustomCommand(int index) = 0;
};

/// An element that may stand outside the flow: at the top or at the bottom of every page.
class IPrintElementPropertiesInt {
public:
    virtual ~IPrintElementPropertiesInt() = default;

    virtual bool IsFixed() const = 0;
    virtual bool IsAtTop() const = 0;
    virtual bool IsAtBottom() const = 0;
};

/// The map of the document.
class IPrintElementMapInt {
public:
    virtual ~IPrintElementMapInt() = default;

    /// Whether the map fills the page, beyond what the screen shows of it.
    virtual void SetFullPage(bool fullPage) = 0;
    virtual bool IsFullPage() const = 0;

    /// Frees what was drawn, and the callouts' cards, until they are needed again. They take much memory.
    virtual void ForgetPicture() = 0;

    // Places on the page, as of the last drawing.

    /// Of what the screen shows.
    virtual RECT GetVisibleFrame() const = 0;
    /// Of the whole map with its margin.
    virtual RECT GetMapFrame() const = 0;
};

/// The results of the directory.
class IPrintElementDirectoryInt {
public:
    virtual ~IPrintElementDirectoryInt() = default;

    /// Takes the active page's printable cells anew.
    virtual void RebuildCells() = 0;
};

/// The line at the foot of each page.
class IPrintElementInformationInt {
public:
    enum ShowSource : int { Automatic = 0, User = 1 };

    virtual ~IPrintElementInformationInt() = default;

    /// Whether the pages are numbered.
    virtual bool IsShown() const = 0;
    virtual ShowSource GetShowSource() const = 0;
    /// What the user has said last holds against automatic changes.
    virtual void SetShown(bool shown, ShowSource source) = 0;
};

} // namespace Private
