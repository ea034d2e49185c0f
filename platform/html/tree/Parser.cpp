#include "platform/html/tree/Parser.h"

#include "platform/html/tree/Ascii.h"
#include "platform/html/tree/Markup.h"

#include <charconv>
#include <csetjmp>
#include <cstdlib>
#include <memory_resource>
#include <span>

#include <gumbo.h>

namespace Platform::Html {
namespace {

constexpr std::size_t kFirstArenaBlock = 64 << 10;
constexpr std::size_t kSpareMemory = 1 << 20;
constexpr std::size_t kMemoryPerByte = 200;
constexpr std::size_t kMostMemory = 1 << 30;

/// One run of the HTML5 parser. Its memory is bounded, because badly nested tags make it copy elements without end.
class ParserRun {
public:
    ParserRun(const std::string& html, GumboTag context)
        : m_allowance(std::min(kMostMemory, kSpareMemory + html.size() * kMemoryPerByte)) {
        GumboOptions options = kGumboDefaultOptions;
        options.allocator = Allocate;
        options.deallocator = [](void*, void*) {};
        options.userdata = this;
        options.max_errors = 0;
        options.fragment_context = context;
        if (setjmp(m_exhausted) == 0)
            m_root = gumbo_parse_with_options(&options, html.data(), html.size())->root;
    }

    /// Null when the memory did not suffice.
    const GumboNode* Root() const { return m_root; }

private:
    static void* Allocate(void* self, std::size_t size) {
        auto& run = *static_cast<ParserRun*>(self);
        if (size > run.m_allowance)
            std::longjmp(run.m_exhausted, 1);
        run.m_allowance -= size;
        return run.m_arena.allocate(size, alignof(void*));
    }

    std::pmr::monotonic_buffer_resource m_arena{kFirstArenaBlock};
    std::size_t m_allowance;
    std::jmp_buf m_exhausted;
    const GumboNode* m_root = nullptr;
};

std::string TagOf(const GumboElement& element) {
    if (element.tag != GUMBO_TAG_UNKNOWN)
        return gumbo_normalized_tagname(element.tag);
    std::string_view text(element.original_tag.data, element.original_tag.length);
    Take(text, text.rfind('<', text.find_first_of(kBlanks)));
    Skip(text, '<');
    const std::string name = ToLower(TakeWhile(text, IsNameCharacter));
    // A name cut short must not turn into one that is written out and parsed in another way.
    const bool isOwn = !name.empty() && IsLetter(name[0]) && gumbo_tag_enum(name.c_str()) == GUMBO_TAG_UNKNOWN;
    return isOwn ? name : "span";
}

/// Those for which the parser got an index; null for an attribute that it has read itself.
SharedValues SetAside(const GumboAttribute& attribute, const PreparedMarkup& markup) {
    std::string_view name = attribute.name;
    std::size_t index = markup.attributes.size();
    if (Skip(name, kIndexMark))
        std::from_chars(name.data(), name.data() + name.size(), index);
    return index < markup.attributes.size() ? markup.attributes[index] : nullptr;
}

SharedValues AttributesOf(const GumboElement& element, const PreparedMarkup& markup) {
    const std::span attributes(reinterpret_cast<GumboAttribute**>(element.attributes.data), element.attributes.length);
    if (attributes.empty())
        return nullptr;
    if (SharedValues known = SetAside(*attributes.front(), markup); known && attributes.size() == 1)
        return known;

    // The parser gives those of a second <body> to the first one, too.
    NamedValues all;
    for (const GumboAttribute* attribute : attributes) {
        if (const SharedValues known = SetAside(*attribute, markup))
            std::ranges::copy_if(*known, std::back_inserter(all),
                                 [&](const auto& more) { return !FindValue(all, more.first); });
        else if (IsAttributeName(attribute->name))
            all.emplace_back(attribute->name, attribute->value);
    }
    return std::make_shared<const NamedValues>(std::move(all));
}

NodePtr ConvertElement(const GumboElement& element, const PreparedMarkup& markup, int depth);

std::optional<std::vector<NodePtr>> ConvertChildren(const GumboElement& element, const PreparedMarkup& markup,
                                                    int depth) {
    std::vector<NodePtr> nodes;
    nodes.reserve(element.children.length);
    for (unsigned index = 0; index < element.children.length; ++index) {
        const auto& child = *static_cast<const GumboNode*>(element.children.data[index]);
        if (child.type == GUMBO_NODE_TEXT || child.type == GUMBO_NODE_WHITESPACE) {
            nodes.push_back(Node::Text(child.v.text.text));
        } else if (child.type == GUMBO_NODE_ELEMENT) {
            nodes.push_back(ConvertElement(child.v.element, markup, depth + 1));
            if (!nodes.back())
                return std::nullopt;
        }
    }
    return nodes;
}

NodePtr ConvertElement(const GumboElement& element, const PreparedMarkup& markup, int depth) {
    auto children = depth < kDeepestNesting ? ConvertChildren(element, markup, depth) : std::nullopt;
    if (!children)
        return nullptr;
    NodePtr node = Node::Element(TagOf(element), AttributesOf(element, markup));
    node->Splice(0, 0, std::move(*children));
    return node;
}

void PutSheetsBack(Node& node, const PreparedMarkup& markup) {
    if (!node.Is("style")) {
        for (const NodePtr& child : node.Children())
            PutSheetsBack(*child, markup);
        return;
    }
    const std::size_t count = node.Children().size();
    const std::size_t index = count ? std::strtoul(node.Children()[0]->Text().c_str(), nullptr, 10) : SIZE_MAX;
    if (index < markup.sheets.size())
        node.Splice(0, count, {Node::Text(std::string(markup.sheets[index]))});
}

/// Only tables and the root parse their content in a way of their own.
GumboTag ContextOf(const Node& parent) {
    const bool isSpecial = IsOneOf(parent.Tag(), {"table", "tbody", "thead", "tfoot", "tr", "html"});
    return isSpecial ? gumbo_tag_enum(parent.Tag().c_str()) : GUMBO_TAG_DIV;
}

} // namespace

NodePtr ParseDocument(std::string_view html) {
    const auto prepared = PrepareMarkup(html);
    if (!prepared)
        return nullptr;
    const ParserRun run(prepared->html, GUMBO_TAG_LAST);
    const NodePtr root = run.Root() ? ConvertElement(run.Root()->v.element, *prepared, 0) : nullptr;
    if (root)
        PutSheetsBack(*root, *prepared);
    return root;
}

std::optional<std::vector<NodePtr>> ParseFragment(std::string_view html, const Node& parent) {
    if (parent.Is("style"))
        return std::vector{Node::Text(std::string(html))};
    const auto prepared = PrepareMarkup(html);
    if (!prepared)
        return std::nullopt;
    const ParserRun run(prepared->html, ContextOf(parent));
    const auto nodes = run.Root() ? ConvertChildren(run.Root()->v.element, *prepared, parent.Depth()) : std::nullopt;
    for (std::size_t index = 0; nodes && index < nodes->size(); ++index)
        PutSheetsBack(*(*nodes)[index], *prepared);
    return nodes;
}

} // namespace Platform::Html
