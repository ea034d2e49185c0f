#include "platform/html/Mouse.h"

#include "platform/Rect.h"

#include <ranges>
#include <utility>

namespace Platform::Html {
namespace {

constexpr int kScrollStep = 16;
constexpr int kStepsInNotch = 3;

/// The handlers of one group of events on the way from a target up to the root.
class Route {
public:
    /// Takes the handler, its element and the flags of the moment.
    using Delivery = std::function<bool(HtmlEventHandler& handler, const HtmlElement& element, UINT flags)>;

    Route(Node& target, UINT group, Delivery deliver) : m_deliver(std::move(deliver)) {
        for (Node* node = &target; node; node = node->Parent()) {
            for (HtmlEventHandler* handler : node->Extras().handlers) {
                if (handler->Subscription() & group)
                    m_stops.emplace_back(handler, HtmlElement(node->shared_from_this()));
            }
        }
    }

    bool Sink() const { return Run(m_stops | std::views::reverse, kHtmlSinking, false); }
    bool Rise(bool handled) const { return Run(m_stops, 0, handled); }

private:
    bool Run(const auto& stops, UINT flags, bool handled) const {
        for (const auto& [handler, element] : stops)
            handled |= m_deliver(*handler, element, flags | (handled ? kHtmlHandled : 0));
        return handled;
    }

    Delivery m_deliver;
    std::vector<std::pair<HtmlEventHandler*, HtmlElement>> m_stops;
};

void RaiseScroll(Node& element, UINT command, int position, bool vertical) {
    const HtmlElement target(element.shared_from_this());
    Route(element, kHtmlScrollEvents, [&](HtmlEventHandler& handler, const HtmlElement& stop, UINT flags) {
        return !(flags & kHtmlHandled) && handler.OnScroll(stop, target, command, position, vertical);
    }).Rise(false);
}

/// The nearest link, button or check box that can be used.
NodePtr ControlAround(const NodePtr& element) {
    for (Node* node = element.get(); node; node = node->Parent()) {
        if (node->Is("a") || IsButton(*node) || IsCheckBox(*node))
            return node->Attribute("disabled") ? nullptr : node->shared_from_this();
    }
    return nullptr;
}

} // namespace

bool Mouse::Handle(const HtmlMouseEvent& event) {
    const auto layout = m_page.CurrentLayout();
    if (!layout)
        return false;
    // The release may have happened where the owner did not see it.
    const bool scrolls = event.type == kHtmlMouseWheel || event.type == kHtmlMouseSwipe;
    if (event.type == kHtmlMouseDown || !(event.buttons & kHtmlMainButton) || scrolls)
        m_grip.reset();
    if ((event.keys & kHtmlFinger) && layout->ScrollBarAt(event.position))
        return false; // it drags the bar
    if (m_grip) {
        ContinueGrip(*layout, event);
        return true;
    }
    if (event.type == kHtmlMouseDown && StartGrip(*layout, event.position))
        return true;

    Box* const box = layout->BoxAt(event.position);
    const NodePtr target = box ? box->node : nullptr;
    ShowCursor(box);
    MoveState(kHtmlStateHover, m_hovered, target, true);
    if (!target) {
        if (event.type == kHtmlMouseUp)
            Release(nullptr);
        return false;
    }
    const Route route(*target, kHtmlMouseEvents, [&](HtmlEventHandler& handler, const HtmlElement& stop, UINT flags) {
        return handler.OnMouse(stop, HtmlElement(target),
                               {event.type | flags, event.position, event.buttons, event.keys});
    });
    return route.Rise(route.Sink() || Act(event, target));
}

bool Mouse::Act(const HtmlMouseEvent& event, const NodePtr& target) {
    if (event.type == kHtmlMouseWheel)
        return ScrollAround(*target, event.buttons * kStepsInNotch * kScrollStep);
    if (event.type == kHtmlMouseSwipe)
        return ScrollAround(*target, event.buttons);
    if (!(event.buttons & kHtmlMainButton))
        return false;
    if (event.type == kHtmlMouseDown)
        return Press(target);
    return event.type == kHtmlMouseUp && Release(target);
}

bool Mouse::Press(const NodePtr& target) {
    const NodePtr control = ControlAround(target);
    m_pressed = control;
    MoveState(kHtmlStateActive, m_active, target, true);
    MoveState(kHtmlStateFocus, m_focused, control, false);
    return control != nullptr;
}

bool Mouse::Release(const NodePtr& target) {
    const NodePtr pressed = std::exchange(m_pressed, {}).lock();
    MoveState(kHtmlStateActive, m_active, nullptr, true);
    if (!pressed || pressed != ControlAround(target))
        return false;
    Activate(pressed);
    return true;
}

void Mouse::Activate(const NodePtr& control) {
    const auto raise = [&](UINT type) {
        const Route route(*control, kHtmlBehaviorEvents,
                          [&](HtmlEventHandler& handler, const HtmlElement& stop, UINT flags) {
                              return handler.OnBehaviorEvent(stop, HtmlElement(control), type | flags);
                          });
        route.Rise(route.Sink());
    };
    if (IsCheckBox(*control)) {
        if (control->Attribute("checked"))
            control->RemoveAttribute("checked");
        else
            control->SetAttribute("checked", "");
        m_page.OnTreeChanged();
        raise(kHtmlButtonStateChanged);
    }
    raise(control->Is("a") ? kHtmlHyperlinkClick : kHtmlButtonClick);
}

void Mouse::MoveState(UINT state, std::weak_ptr<Node>& holder, const NodePtr& element, bool withAncestors) {
    const NodePtr previous = std::exchange(holder, element).lock();
    const NodePtr root = m_page.Root();
    if (!root || (previous == element && (!element || element->State() & state)))
        return;
    // All of the page: the previous holder may have left it since, and its ancestors with the state behind.
    NodeStates states;
    const auto clear = [&](Node& node) {
        if (node.State() & state)
            states[node.shared_from_this()] = node.State() & ~state;
    };
    clear(*root);
    root->ForEachBelow(clear);
    for (Node* node = element.get(); node; node = withAncestors ? node->Parent() : nullptr)
        states[node->shared_from_this()] = node->State() | state;
    m_page.ChangeStates(states);
}

void Mouse::ShowCursor(const Box* box) {
    const HtmlCursor cursor = box ? box->style->text.cursor : HtmlCursor::Arrow;
    if (cursor != std::exchange(m_cursor, cursor))
        m_page.Send(HtmlCursorRequest{{kHtmlSetCursor}, cursor});
}

bool Mouse::StartGrip(Layout& layout, POINT point) {
    const auto hit = layout.ScrollBarAt(point);
    if (!hit)
        return false;
    const auto& [box, bar] = *hit;
    m_grip = Grip{box->node, bar.IsVertical(), bar.PartAt(point), point, bar.Position()};
    StepBar(*box, bar, m_grip->part);
    return true;
}

void Mouse::ContinueGrip(Layout& layout, const HtmlMouseEvent& event) {
    const Grip grip = *m_grip;
    if (event.type == kHtmlMouseUp)
        m_grip.reset();
    const NodePtr element = grip.element.lock();
    Box* const box = element ? layout.Find(*element) : nullptr;
    const auto bar = box ? BarOf(*box, grip.vertical) : std::nullopt;
    if (!bar)
        return;
    if (grip.part != ScrollBar::Part::Slider) {
        if (event.type == kHtmlMouseTick && PtInRect(&bar->Area(), event.position) &&
            bar->PartAt(event.position) == grip.part)
            StepBar(*box, *bar, grip.part);
    } else if (event.type == kHtmlMouseUp) {
        RaiseScroll(*element, kHtmlScrollSliderReleased, bar->Position(), grip.vertical);
    } else {
        Scroll(*box, grip.vertical, grip.position + bar->DraggedBy(grip.point, event.position), kHtmlScrollPosition);
    }
}

void Mouse::StepBar(Box& box, const ScrollBar& bar, ScrollBar::Part part) {
    const int page = std::max(kScrollStep, bar.ViewLength() - kScrollStep);
    if (part == ScrollBar::Part::PageBack)
        Scroll(box, bar.IsVertical(), bar.Position() - page, kHtmlScrollPageMinus);
    else if (part == ScrollBar::Part::PageForward)
        Scroll(box, bar.IsVertical(), bar.Position() + page, kHtmlScrollPagePlus);
}

bool Mouse::Scroll(Box& box, bool vertical, int position, UINT command) {
    const auto axis = vertical ? &POINT::y : &POINT::x;
    POINT wanted = ScrollInfoOf(box).position;
    wanted.*axis = position;
    if (!m_page.Scroll(box, wanted))
        return false;
    RaiseScroll(*box.node, command, ScrollInfoOf(box).position.*axis, vertical);
    return true;
}

/// The innermost box that can still move that way does. One at its end still takes the turn, so that what lies under
/// the view does not get it.
bool Mouse::ScrollAround(const Node& target, int distance) {
    const auto layout = m_page.CurrentLayout();
    bool taken = false;
    for (Box* box = layout ? layout->Find(target) : nullptr; box; box = box->parent) {
        if (!BarOf(*box, true))
            continue;
        const int position = ScrollInfoOf(*box).position.y - distance;
        if (Scroll(*box, true, position, kHtmlScrollPosition))
            return true;
        taken = true;
    }
    return taken;
}

} // namespace Platform::Html
