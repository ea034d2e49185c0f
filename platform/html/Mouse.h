#pragma once

#include "platform/html/Page.h"

namespace Platform::Html {

/// What the mouse does to a page: hovering, clicks, the cursor and scrolling, and the events that tell of them.
class Mouse {
public:
    explicit Mouse(Page& page) : m_page(page) {}

    bool Handle(const HtmlMouseEvent& event);

private:
    /// A press on a scroll bar, until its release.
    struct Grip {
        std::weak_ptr<Node> element;
        bool vertical;
        ScrollBar::Part part;
        POINT point;
        int position;
    };

    bool StartGrip(Layout& layout, POINT point);
    void ContinueGrip(Layout& layout, const HtmlMouseEvent& event);
    void StepBar(Box& box, const ScrollBar& bar, ScrollBar::Part part);
    bool Scroll(Box& box, bool vertical, int position, UINT command);
    bool ScrollAround(const Node& target, int distance);

    void ShowCursor(const Box* box);
    void MoveState(UINT state, std::weak_ptr<Node>& holder, const NodePtr& element, bool withAncestors);
    bool Act(const HtmlMouseEvent& event, const NodePtr& target);
    bool Press(const NodePtr& target);
    bool Release(const NodePtr& target);
    void Activate(const NodePtr& control);

    Page& m_page;
    std::weak_ptr<Node> m_hovered;
    std::weak_ptr<Node> m_active;
    std::weak_ptr<Node> m_focused;
    std::weak_ptr<Node> m_pressed;
    std::optional<Grip> m_grip;
    HtmlCursor m_cursor = HtmlCursor::Arrow;
};

} // namespace Platform::Html
