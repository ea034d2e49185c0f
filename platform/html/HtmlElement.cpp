#include "platform/html/HtmlElement.h"

#include "platform/html/Page.h"
#include "platform/html/tree/Ascii.h"
#include "platform/html/tree/Parser.h"
#include "platform/html/tree/Writer.h"

using namespace Platform::Html;

namespace {

HtmlElement HandleOf(Node* node) {
    return HtmlElement(node ? node->shared_from_this() : nullptr);
}

Page* PageOf(const NodePtr& node) {
    return node ? node->OwnerPage() : nullptr;
}

/// An element's box, which lasts as long as this does.
std::shared_ptr<Box> BoxOf(const NodePtr& node) {
    Page* page = PageOf(node);
    const auto layout = page ? page->CurrentLayout() : nullptr;
    return {layout, layout ? layout->Find(*node) : nullptr};
}

void TellPage(const Node& changed) {
    if (Page* page = changed.OwnerPage())
        page->OnTreeChanged();
}

void Splice(Node& parent, std::size_t index, std::size_t count, std::vector<NodePtr> nodes) {
    parent.Splice(index, count, std::move(nodes));
    TellPage(parent);
}

/// The first of the parent's children that new HTML replaces, and their number.
std::pair<std::size_t, std::size_t> ReplacedRange(const Node& element, HtmlPlace place) {
    switch (place) {
    case HtmlPlace::Content: return {0, element.Children().size()};
    case HtmlPlace::Start: return {0, 0};
    case HtmlPlace::End: return {element.Children().size(), 0};
    case HtmlPlace::Instead: return {element.IndexInParent(), 1};
    case HtmlPlace::Before: return {element.IndexInParent(), 0};
    default: return {element.IndexInParent() + 1, 0};
    }
}

} // namespace

std::string HtmlElement::TagName() const {
    return m_node ? m_node->Tag() : std::string();
}

HtmlElement HtmlElement::Parent() const {
    return HandleOf(m_node ? m_node->Parent() : nullptr);
}

HtmlElement HtmlElement::SelectFirst(std::string_view selector) const {
    if (!m_node)
        return {};
    const std::vector<Selector> choices = ParseSelectors(selector);
    return HandleOf(m_node->FindBelow([&](const Node& element) {
        return std::ranges::any_of(choices, [&](const Selector& choice) { return choice.Matches(element); });
    }));
}

void HtmlElement::Visit(const std::function<bool(const HtmlElement&)>& visitor) const {
    if (!m_node)
        return;
    std::vector<HtmlElement> elements;
    m_node->ForEachBelow([&](Node& element) { elements.push_back(HandleOf(&element)); });
    std::ranges::find_if(elements, std::cref(visitor));
}

HtmlElement HtmlElement::FindByAttribute(std::string_view name, std::string_view value) const {
    if (!m_node)
        return {};
    return HandleOf(m_node->FindBelow([&](const Node& element) {
        const std::string* found = element.Attribute(name);
        return found && *found == value;
    }));
}

std::optional<std::string> HtmlElement::Attribute(std::string_view name) const {
    const std::string* value = m_node ? m_node->Attribute(ToLower(name)) : nullptr;
    return value ? std::optional(*value) : std::nullopt;
}

bool HtmlElement::SetAttribute(std::string_view name, std::string_view value) const {
    if (!m_node || !IsAttributeName(name))
        return false;
    if (Attribute(name) != value) {
        m_node->SetAttribute(ToLower(name), value);
        TellPage(*m_node);
    }
    return true;
}

void HtmlElement::RemoveAttribute(std::string_view name) const {
    if (!Attribute(name))
        return;
    m_node->RemoveAttribute(ToLower(name));
    TellPage(*m_node);
}

std::optional<std::string> HtmlElement::Style(std::string_view name) const {
    Page* page = PageOf(m_node);
    return page ? page->StyleOf(*m_node, ToLower(name)) : std::nullopt;
}

void HtmlElement::SetStyle(std::string_view name, std::string_view value) const {
    if (!m_node)
        return;
    SetValue(m_node->EditExtras().styles, ToLower(name), value);
    if (Page* page = PageOf(m_node))
        page->OnStyleSet(*m_node, name);
}

UINT HtmlElement::State() const {
    return m_node ? m_node->State() : 0;
}

void HtmlElement::ChangeState(UINT set, UINT clear) const {
    if (Page* page = PageOf(m_node))
        page->ChangeStates({{m_node, (State() & ~clear) | set}});
}

std::string HtmlElement::OuterHtml() const {
    return m_node ? WriteHtml(*m_node) : std::string();
}

bool HtmlElement::SetHtml(std::string_view html, HtmlPlace place) const {
    if (!m_node || place < HtmlPlace::Content || place > HtmlPlace::After)
        return false;
    Node* const parent = place <= HtmlPlace::End ? m_node.get() : m_node->Parent();
    auto nodes = parent && !IsVoidTag(parent->Tag()) ? ParseFragment(html, *parent) : std::nullopt;
    if (!nodes)
        return false;
    const auto [index, count] = ReplacedRange(*m_node, place);
    Splice(*parent, index, count, std::move(*nodes));
    return true;
}

void HtmlElement::Clear() const {
    if (m_node)
        Splice(*m_node, 0, m_node->Children().size(), {});
}

bool HtmlElement::Delete() const {
    if (!m_node || !m_node->Parent())
        return false;
    Splice(*m_node->Parent(), m_node->IndexInParent(), 1, {});
    return true;
}

void HtmlElement::Update(UINT flags) const {
    Page* page = PageOf(m_node);
    if (page && flags & kHtmlMeasureDeep)
        page->DropLayout();
    if (page && flags & kHtmlRedrawNow)
        page->RepeatInvalidation();
}

RECT HtmlElement::Location(HtmlBox kind) const {
    const auto box = BoxOf(m_node);
    return box ? LocationOf(*box, kind) : RECT{};
}

HtmlScrollInfo HtmlElement::ScrollInfo() const {
    const auto box = BoxOf(m_node);
    return box ? ScrollInfoOf(*box) : HtmlScrollInfo{};
}

void HtmlElement::SetScrollPosition(POINT position) const {
    const auto box = BoxOf(m_node);
    if (Page* page = PageOf(m_node); page && box)
        page->Scroll(*box, position);
}

void HtmlElement::ScrollIntoView() const {
    if (Page* page = PageOf(m_node))
        page->Reveal(m_node);
}

void HtmlElement::AttachHandler(HtmlEventHandler& handler) const {
    if (m_node && std::ranges::count(m_node->Extras().handlers, &handler) == 0)
        m_node->EditExtras().handlers.push_back(&handler);
}
