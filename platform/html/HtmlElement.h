#pragma once

#include "platform/Types.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

class HtmlEventHandler;

namespace Platform::Html {
class Node;
}

/// Where new HTML goes, seen from an element.
enum class HtmlPlace { Content = 0, Start = 1, End = 2, Instead = 3, Before = 4, After = 5 };

enum class HtmlBox { Content, Padding, Border, Margin };

constexpr UINT kHtmlStateHover = 0x02;
constexpr UINT kHtmlStateActive = 0x04;
constexpr UINT kHtmlStateFocus = 0x08;

constexpr UINT kHtmlMeasureDeep = 0x0002; ///< Lay out anew, asking for the pictures again.
constexpr UINT kHtmlRedrawNow = 0x8000;   ///< Report the view for repainting if it has changed since it was drawn.

struct HtmlScrollInfo {
    POINT position{};
    SIZE view{}; ///< Without the scroll bars.
    SIZE content{};
};

/// A counted handle of an element of a page, or none. All texts are UTF-8; names of tags, attributes and styles are in
/// lower case. With none every call fails or does nothing; an element that has left its page keeps its texts but has
/// no boxes. Like all of the HTML layer it is for the user-interface thread only.
class HtmlElement {
public:
    HtmlElement() = default;
    explicit HtmlElement(std::shared_ptr<Platform::Html::Node> node) : m_node(std::move(node)) {}

    explicit operator bool() const { return m_node != nullptr; }
    bool operator==(const HtmlElement&) const = default;

    std::string TagName() const;
    HtmlElement Parent() const;

    /// The first element below this one, in document order, that matches the CSS selector.
    HtmlElement SelectFirst(std::string_view selector) const;

    /// Visits the elements below this one in document order until the visitor returns true. It may change the page.
    void Visit(const std::function<bool(const HtmlElement&)>& visitor) const;

    /// The first element below this one whose attribute has exactly this value.
    HtmlElement FindByAttribute(std::string_view name, std::string_view value) const;

    std::optional<std::string> Attribute(std::string_view name) const;
    bool SetAttribute(std::string_view name, std::string_view value) const;
    void RemoveAttribute(std::string_view name) const;

    /// The value that sheets, attributes and SetStyle give this very element, if any.
    std::optional<std::string> Style(std::string_view name) const;

    /// Overrides all other styles, without showing in the element's HTML.
    void SetStyle(std::string_view name, std::string_view value) const;

    UINT State() const;
    void ChangeState(UINT set, UINT clear) const;

    std::string OuterHtml() const;

    /// False, changing nothing, for HTML that is nested too deeply and for a place outside the root.
    bool SetHtml(std::string_view html, HtmlPlace place) const;

    /// Removes all that is inside the element.
    void Clear() const;

    /// The root cannot be deleted.
    bool Delete() const;

    /// Changes take effect without this call; see the flags for what it adds.
    void Update(UINT flags) const;

    /// Relative to the root, as scrolled now; empty for an element that is not shown.
    RECT Location(HtmlBox box) const;

    HtmlScrollInfo ScrollInfo() const;
    void SetScrollPosition(POINT position) const;

    /// Scrolls as little as is needed, and keeps the element in view when the view's size changes, until the next
    /// scrolling.
    void ScrollIntoView() const;

    /// The handler is not owned; it outlives the page.
    void AttachHandler(HtmlEventHandler& handler) const;

private:
    std::shared_ptr<Platform::Html::Node> m_node;
};

struct HtmlShownElement {
    HtmlElement element;
    RECT area; ///< What is in sight of its border box; on one line only for an element that runs over several.
};
