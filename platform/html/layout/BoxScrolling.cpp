// How a box scrolls: its children are really moved, so drawing, hit tests and locations need not know of it.

#include "platform/Rect.h"
#include "platform/html/layout/Box.h"

namespace Platform::Html {
namespace {

void MoveChildren(litehtml::element& element, int dx, int dy) {
    ForEachChild(element, [=](litehtml::element& child) {
        if (IsPlaceless(child)) {
            MoveChildren(child, dx, dy);
        } else if (child.get_element_position() != litehtml::element_position_fixed) {
            child.get_position().x += dx;
            child.get_position().y += dy;
        }
    });
}

} // namespace

SIZE Box::MeasureContent() {
    litehtml::size size;
    for (const auto& child : m_children)
        child->calc_document_size(size, m_scrolledBy.x, m_scrolledBy.y);
    if (!IsRoot())
        return {size.width, size.height};
    return {size.width + content_margins_width(), size.height + content_margins_height()};
}

RECT Box::Frame() const {
    return Location(IsRoot() ? HtmlBox::Margin : HtmlBox::Content);
}

bool Box::UpdateScrollBars() {
    m_contentSize = MeasureContent();
    if (IsRoot()) {
        const Viewport& viewport = m_container.viewport;
        m_pos.width = viewport.width.value_or(m_contentSize.cx) - content_margins_width();
        m_pos.height = viewport.height.value_or(m_contentSize.cy) - content_margins_height();
    }
    if (m_container.IsForPaper())
        return false;

    const auto needsBar = [this](bool vertical, int contentLength, int viewLength) {
        return m_traits.overflow[vertical] == Overflow::Scroll ||
               (UserCanScroll(vertical) && contentLength > viewLength);
    };
    const bool hadVerticalBar = m_hasBar[1];
    m_hasBar[0] = false;
    m_hasBar[0] = needsBar(false, m_contentSize.cx, Width(ScrollWindow()));
    m_hasBar[1] = hadVerticalBar || needsBar(true, m_contentSize.cy, Height(ScrollWindow()));
    return m_hasBar[1] != hadVerticalBar;
}

HtmlScrollInfo Box::ScrollInfo() const {
    const RECT window = ScrollWindow();
    const SIZE view{Width(window), Height(window)};
    return {m_scrolledBy, view, CanScroll() ? m_contentSize : view};
}

RECT Box::ScrollWindow() const {
    RECT window = Frame();
    window.right = std::max(window.left, window.right - (m_hasBar[1] ? kScrollBarWidth : 0));
    window.bottom = std::max(window.top, window.bottom - (m_hasBar[0] ? kScrollBarWidth : 0));
    return window;
}

std::optional<ScrollBar> Box::Bar(bool vertical) const {
    if (!m_hasBar[vertical])
        return std::nullopt;
    const RECT frame = Frame();
    const RECT window = ScrollWindow();
    if (vertical)
        return ScrollBar({window.right, frame.top, frame.right, window.bottom}, true, Height(window), m_contentSize.cy,
                         m_scrolledBy.y);
    return ScrollBar({frame.left, window.bottom, frame.right, frame.bottom}, false, Width(window), m_contentSize.cx,
                     m_scrolledBy.x);
}

void Box::ScrollTo(POINT position) {
    const HtmlScrollInfo info = ScrollInfo();
    position.x = std::clamp(position.x, 0, std::max(0, info.content.cx - info.view.cx));
    position.y = std::clamp(position.y, 0, std::max(0, info.content.cy - info.view.cy));
    if (position != m_scrolledBy)
        MoveChildren(*this, m_scrolledBy.x - position.x, m_scrolledBy.y - position.y);
    m_scrolledBy = position;
}

} // namespace Platform::Html
