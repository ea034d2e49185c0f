#pragma once

#include "platform/html/layout/Context.h"
#include "platform/html/layout/Scrolling.h"
#include "platform/html/layout/Slice.h"
#include "platform/html/paint/DisplayList.h"
#include "platform/html/style/Cascade.h"

#include <unordered_map>

namespace Platform::Html {

/// The space that a page is laid out in. What is not given follows the content.
struct Viewport {
    std::optional<int> width;
    std::optional<int> height;
    bool operator==(const Viewport&) const = default;
};

/// The boxes of a page at one moment. It does not follow changes of the page, but is thrown away and made anew.
class Layout {
public:
    /// This and Arrange throw LayoutTooCostly, after which the layout is of no use.
    Layout(const NodePtr& root, const Cascade& cascade, bool forPaper, Context::PictureLoader loadPicture);

    /// Places the boxes, unless they are already placed for this viewport, and scrolls them as their nodes say.
    void Arrange(const Viewport& viewport);

    /// The one exception, because measuring a page tries several widths of its body. False for any other element.
    bool FollowNewWidth(const Node& element, const Cascade& cascade);

    /// The other exception: when the states of an element have changed, and it only looks different then, with all that
    /// is in it. False, with nothing changed, when boxes move.
    bool FollowNewLook(const Node& element, const Cascade& cascade);

    std::size_t ElementCount() const { return m_tree.elementCount; }

    /// Those of elements, in document order.
    const std::vector<Box*>& Boxes() const { return m_boxes; }
    Box& Root() const { return *m_boxes.front(); }

    /// Null for an element that is not shown.
    Box* Find(const Node& node) const;

    /// The innermost box at the point; null outside the view.
    Box* BoxAt(POINT point) const;

    /// The scroll bar that shows at the point, with its box.
    std::optional<std::pair<Box*, ScrollBar>> ScrollBarAt(POINT point) const;

    std::vector<HtmlShownElement> ShownElements() const;

    /// Cuts the page as it is arranged now.
    std::shared_ptr<const Cutter> PageCutter() const;

    /// What the place of the first line at or below a row has lost by being rounded; downwards.
    float RemainderOfLineAt(int row) const;

    void Draw(Painter& painter);

private:
    void Place();
    bool AddScrollBars();
    std::shared_ptr<const DisplayList> Display() const;
    int EndOfContent() const;
    std::vector<Band> Bands() const;
    void DrawCanvas(Painter& painter) const;
    void DrawScrollBars(Painter& painter) const;

    bool m_forPaper;
    std::shared_ptr<Style> m_styles;
    BoxTree m_tree;
    Context m_context;
    std::optional<Viewport> m_viewport; ///< None until it is arranged.
    std::vector<Box*> m_boxes;
    std::vector<Box*> m_scrollBoxes;
    Box* m_body = nullptr;
    mutable std::unordered_map<const Node*, Box*> m_boxOfNode;
    mutable std::shared_ptr<const DisplayList> m_display; ///< Shared, as a behaviour may cause a layout while it draws.
    mutable std::shared_ptr<const Cutter> m_cutter;
};

} // namespace Platform::Html
