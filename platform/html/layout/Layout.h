#pragma once

#include "platform/html/layout/Box.h"
#include "platform/html/style/Cascade.h"

#include <unordered_map>

namespace Platform::Html {

/// The boxes of a page at one moment. It does not follow changes of the page, but is thrown away and made anew.
class Layout {
public:
    /// This and Arrange throw LayoutTooCostly, after which the layout is of no use.
    Layout(const NodePtr& root, const Cascade& cascade, bool forPaper, Container::PictureLoader loadPicture);

    /// Places the boxes, unless they are already placed for this viewport, and scrolls them as their nodes say.
    void Arrange(const Viewport& viewport);

    /// The one exception, because measuring a page tries several widths of its body. False for any other element.
    bool FollowNewWidth(const Node& element, const Cascade& cascade);

    std::size_t ElementCount() const { return m_elementCount; }
    const std::vector<Box*>& Boxes() const { return m_boxes; }
    Box& Root() const { return *m_boxes.front(); }

    /// Null for an element that is not shown.
    Box* Find(const Node& node) const;

    /// The innermost box at the point; null outside the view.
    Box* BoxAt(POINT point) const;

    /// The scroll bar that shows at the point, with its box.
    std::optional<std::pair<Box*, ScrollBar>> ScrollBarAt(POINT point) const;

    void Draw(Painter& painter);

private:
    void Place(int width);
    int LeastWidth();
    void DrawCanvas(Painter& painter) const;
    void DrawScrollBars(Painter& painter) const;

    // The document tells its container of its end, so it goes first.
    std::shared_ptr<Style> m_styles;
    Container m_container;
    litehtml::document::ptr m_document;
    std::vector<Box*> m_boxes;
    std::vector<Box*> m_scrollBoxes;
    Box* m_body = nullptr;
    mutable std::unordered_map<const Node*, Box*> m_boxOfNode;
    std::size_t m_elementCount = 0;
    bool m_arranged = false;
};

} // namespace Platform::Html
