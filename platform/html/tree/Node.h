#pragma once

#include "platform/Types.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

class HtmlEventHandler;

namespace Platform::Html {

class Node;
class Page;

using NodePtr = std::shared_ptr<Node>;
using NamedValues = std::vector<std::pair<std::string, std::string>>;

/// Many elements of a page have the same attributes. Null for none.
using SharedValues = std::shared_ptr<const NamedValues>;

/// How deeply elements may nest; it bounds every recursion over a page.
constexpr int kDeepestNesting = 256;

const std::string* FindValue(const NamedValues& values, std::string_view name);
void SetValue(NamedValues& values, std::string_view name, std::string_view value);

/// What few elements have.
struct NodeExtras {
    Page* page = nullptr; ///< Only on the root.
    NamedValues styles;   ///< Set by the program; not part of the HTML.
    std::vector<HtmlEventHandler*> handlers;
    std::string behaviorName;
    HtmlEventHandler* behavior = nullptr;
    POINT scroll{};
};

/// An element or a text. This tree is the truth about a page; layouts are derived from it.
class Node : public std::enable_shared_from_this<Node> {
public:
    static NodePtr Element(std::string tag, SharedValues attributes);
    static NodePtr Text(std::string text);

    Node(bool isElement, std::string data) : m_data(std::move(data)), m_isElement(isElement) {}
    ~Node();

    bool IsElement() const { return m_isElement; }
    bool Is(std::string_view tag) const { return m_isElement && m_data == tag; }
    const std::string& Tag() const { return m_data; }
    const std::string& Text() const { return m_data; }

    const NamedValues& Attributes() const;
    const std::string* Attribute(std::string_view name) const { return FindValue(Attributes(), name); }
    bool HasAttribute(std::string_view name, std::string_view valueInAnyCase) const;
    void SetAttribute(std::string_view name, std::string_view value);
    void RemoveAttribute(std::string_view name);

    Node* Parent() const { return m_parent; }
    const std::vector<NodePtr>& Children() const { return m_children; }
    std::size_t IndexInParent() const { return m_index; }

    /// Among the parent's elements, from 1.
    int Ordinal() const { return m_ordinal; }

    /// The nearest element before (-1) or after (1) this one in its parent.
    const Node* SiblingElement(int direction) const;

    /// Puts `nodes`, which have no parent, in place of `count` children from `index` on.
    void Splice(std::size_t index, std::size_t count, std::vector<NodePtr> nodes);

    int Depth() const;

    /// The page that the node is part of, if any.
    Page* OwnerPage() const;

    /// The first element below this one, in document order, that `wanted` accepts. It must not change the tree.
    template <class Predicate>
    Node* FindBelow(const Predicate& wanted) const {
        for (const NodePtr& child : m_children) {
            if (!child->m_isElement)
                continue;
            if (wanted(*child))
                return child.get();
            if (Node* found = child->FindBelow(wanted))
                return found;
        }
        return nullptr;
    }

    template <class Visitor>
    void ForEachBelow(const Visitor& visit) const {
        FindBelow([&](Node& element) {
            visit(element);
            return false;
        });
    }

    UINT State() const { return m_state; }
    void SetState(UINT state) { m_state = static_cast<BYTE>(state); }

    const NodeExtras& Extras() const;
    NodeExtras& EditExtras();

private:
    std::string m_data;
    SharedValues m_attributes;
    std::vector<NodePtr> m_children;
    std::unique_ptr<NodeExtras> m_extras;
    Node* m_parent = nullptr;
    DWORD m_index = 0;
    int m_ordinal = 1;
    BYTE m_state = 0;
    bool m_isElement;
};

/// Elements with their states.
using NodeStates = std::map<NodePtr, UINT>;

/// Elements that have neither content nor an end tag.
bool IsVoidTag(std::string_view tag);

/// Whether it can be written out as the name of an attribute.
bool IsAttributeName(std::string_view name);

/// The number that an attribute begins with, kept within bounds.
int NumberAttribute(const Node& element, std::string_view name, int usual, int least, int most);

bool IsCheckBox(const Node& node);
bool IsButton(const Node& node);

} // namespace Platform::Html
