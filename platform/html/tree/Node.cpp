#include "platform/html/tree/Node.h"

#include "platform/html/tree/Ascii.h"

#include <charconv>

namespace Platform::Html {

const std::string* FindValue(const NamedValues& values, std::string_view name) {
    const auto found = std::ranges::find(values, name, &NamedValues::value_type::first);
    return found == values.end() ? nullptr : &found->second;
}

void SetValue(NamedValues& values, std::string_view name, std::string_view value) {
    const auto found = std::ranges::find(values, name, &NamedValues::value_type::first);
    if (found == values.end())
        values.emplace_back(name, value);
    else
        found->second = value;
}

NodePtr Node::Element(std::string tag, SharedValues attributes) {
    auto element = std::make_shared<Node>(true, std::move(tag));
    element->m_attributes = std::move(attributes);
    return element;
}

NodePtr Node::Text(std::string text) {
    return std::make_shared<Node>(false, std::move(text));
}

Node::~Node() {
    for (const NodePtr& child : m_children)
        child->m_parent = nullptr;
}

const NamedValues& Node::Attributes() const {
    static const NamedValues none;
    return m_attributes ? *m_attributes : none;
}

bool Node::HasAttribute(std::string_view name, std::string_view valueInAnyCase) const {
    const std::string* value = Attribute(name);
    return value && ToLower(*value) == valueInAnyCase;
}

void Node::SetAttribute(std::string_view name, std::string_view value) {
    NamedValues own = Attributes();
    SetValue(own, name, value);
    m_attributes = std::make_shared<const NamedValues>(std::move(own));
}

void Node::RemoveAttribute(std::string_view name) {
    NamedValues own = Attributes();
    std::erase_if(own, [name](const auto& attribute) { return attribute.first == name; });
    m_attributes = std::make_shared<const NamedValues>(std::move(own));
}

const Node* Node::SiblingElement(int direction) const {
    if (!m_parent)
        return nullptr;
    const auto& siblings = m_parent->m_children;
    for (auto index = static_cast<std::ptrdiff_t>(m_index) + direction; index >= 0 && index < std::ssize(siblings);
         index += direction) {
        if (siblings[index]->m_isElement)
            return siblings[index].get();
    }
    return nullptr;
}

void Node::Splice(std::size_t index, std::size_t count, std::vector<NodePtr> nodes) {
    const auto first = m_children.begin() + index;
    std::for_each_n(first, count, [](const NodePtr& removed) { removed->m_parent = nullptr; });
    m_children.insert(m_children.erase(first, first + count), std::move_iterator(nodes.begin()),
                      std::move_iterator(nodes.end()));

    DWORD position = 0;
    int ordinal = 0;
    for (const NodePtr& child : m_children) {
        ordinal += child->m_isElement;
        child->m_parent = this;
        child->m_index = position++;
        child->m_ordinal = ordinal;
    }
}

int Node::Depth() const {
    return m_parent ? m_parent->Depth() + 1 : 0;
}

Page* Node::OwnerPage() const {
    return m_parent ? m_parent->OwnerPage() : Extras().page;
}

const NodeExtras& Node::Extras() const {
    static const NodeExtras none;
    return m_extras ? *m_extras : none;
}

NodeExtras& Node::EditExtras() {
    if (!m_extras)
        m_extras = std::make_unique<NodeExtras>();
    return *m_extras;
}

bool IsVoidTag(std::string_view tag) {
    return IsOneOf(tag, {"br", "img", "hr", "input", "meta", "link", "col", "area", "base", "basefont", "bgsound",
                         "embed", "keygen", "param", "source", "track", "wbr"});
}

bool IsAttributeName(std::string_view name) {
    return !name.empty() &&
           std::ranges::all_of(name, [](char c) { return IsNameCharacter(c) || c == ':' || c == '.'; });
}

int NumberAttribute(const Node& element, std::string_view name, int usual, int least, int most) {
    int number = usual;
    if (const std::string* text = element.Attribute(name))
        std::from_chars(text->data(), text->data() + text->size(), number);
    return std::clamp(number, least, most);
}

bool IsCheckBox(const Node& node) {
    return node.Is("input") && node.HasAttribute("type", "checkbox");
}

bool IsButton(const Node& node) {
    return node.Is("button") ||
           (node.Is("input") && (node.HasAttribute("type", "button") || node.HasAttribute("type", "submit")));
}

} // namespace Platform::Html
