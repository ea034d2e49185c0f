#include "platform/html/boxes/BoxBuilder.h"

#include "platform/html/boxes/Grids.h"
#include "platform/html/boxes/ItemWriter.h"
#include "platform/html/boxes/ListMarkers.h"
#include "platform/html/tree/Ascii.h"
#include "platform/text/CodePages.h"

#include <span>

namespace Platform::Html {
namespace {

using Kind = Box::Kind;

/// A node that is shown.
struct Child {
    const NodePtr* node;
    Style* style = nullptr; ///< Null for a text.
    Kind kind = Kind::Inline;

    bool IsBlank() const { return !style && Trim((*node)->Text()).empty(); }
    bool IsCaption() const { return kind == Kind::Block && style->display == Display::Caption; }
    bool IsTablePart() const { return kind >= Kind::RowGroup; }
};

using Children = std::span<const Child>;

Kind KindOf(const Node& element, const Style& style) {
    if (element.Is("img") || IsCheckBox(element))
        return Kind::Replaced;
    if (element.Is("br"))
        return Kind::Inline;
    switch (style.display) {
    case Display::Inline: return Kind::Inline;
    case Display::InlineTable:
    case Display::Table: return Kind::Table;
    case Display::RowGroup: return Kind::RowGroup;
    case Display::Row: return Kind::Row;
    case Display::Cell: return Kind::Cell;
    default: return Kind::Block;
    }
}

Item::Kind RoleOf(const Style& style) {
    if (style.IsOutOfFlow())
        return Item::Kind::OutOfFlow;
    if (style.floatSide != FloatSide::None)
        return Item::Kind::Float;
    return style.display <= Display::InlineTable ? Item::Kind::Atom : Item::Kind::Block;
}

bool IsProperPart(const Box& parent, const Child& child) {
    if (parent.kind == Kind::Row)
        return child.kind == Kind::Cell;
    return child.kind == Kind::Row ||
           (parent.kind == Kind::Table && (child.kind == Kind::RowGroup || child.IsCaption()));
}

int RankInTable(const Child& child) {
    const Node& node = **child.node;
    return node.Is("thead") ? 0 : node.Is("tfoot") ? 2 : 1;
}

/// Takes children off the front for as long as they are wanted.
Children TakeRun(Children& rest, const auto& wanted) {
    const Children run(rest.begin(), std::ranges::find_if_not(rest, wanted));
    rest = rest.subspan(run.size());
    return run;
}

std::array<Overflow, 2> OverflowOfPage(const ComputedStyle& style) {
    const auto scrolling = [](Overflow asked) { return asked == Overflow::Visible ? Overflow::Auto : asked; };
    return {scrolling(style.overflowX), scrolling(style.overflowY)};
}

/// What the body asks for is meant for the page, as long as the root asks for nothing.
bool SpeaksForPage(const Box& box) {
    const Box* root = box.IsBody() ? box.parent : nullptr;
    return root && !root->parent && std::max(root->style->overflowX, root->style->overflowY) == Overflow::Visible;
}

/// The root scrolls unless it is told not to; any other box that limits one direction also limits the other, but
/// scrolls sideways only when it is asked to.
std::unique_ptr<Scrolling> MakeScrolling(const Box& box) {
    if (!box.parent)
        return std::make_unique<Scrolling>(OverflowOfPage(*box.style));
    std::array overflow{box.style->overflowX, box.style->overflowY};
    if (std::ranges::max(overflow) < Overflow::Hidden || (box.kind != Kind::Block && box.kind != Kind::Cell))
        return nullptr;
    auto& [across, down] = overflow;
    if (across == Overflow::Visible)
        across = Overflow::Hidden;
    if (down == Overflow::Visible)
        down = Overflow::Auto;
    if (box.kind == Kind::Cell)
        overflow.fill(Overflow::Hidden);
    return std::make_unique<Scrolling>(overflow);
}

class Builder {
public:
    Builder(BoxTree& tree, const Cascade& cascade) : m_tree(tree), m_cascade(cascade) {}

    void AddRoot(const NodePtr& root, Style& origin) { AddBox(nullptr, {&root, &StyleOf(*root, origin), Kind::Block}); }

private:
    Style& StyleOf(const Node& element, Style& parent) {
        const std::string declarations = m_cascade.DeclarationsOf(element, m_effort);
        if (m_effort > Cascade::kMostEffort)
            throw LayoutTooCostly();
        return parent.Child(declarations);
    }

    Box& NewBox(Box* parent, const Child& child) {
        m_tree.CountElement();
        Box& box = m_tree.boxes.emplace_back(child.kind, *child.node, child.style, parent);
        if (SpeaksForPage(box))
            parent->scrolling->overflow = OverflowOfPage(*box.style);
        else
            box.scrolling = MakeScrolling(box);
        const bool isPlainBlock =
            box.kind == Kind::Block && RoleOf(*box.style) == Item::Kind::Block && !child.IsCaption();
        const bool isPlaceless = box.kind == Kind::Inline || box.kind == Kind::Row || box.kind == Kind::RowGroup;
        box.isIndependent = box.scrolling || !(isPlainBlock || isPlaceless) || (isPlainBlock && IsButton(*box.node));
        return box;
    }

    Box& AddBox(Box* parent, const Child& child) {
        Box& box = NewBox(parent, child);
        if (box.kind != Kind::Replaced)
            Fill(box, ChildrenOf(box));
        return box;
    }

    Box& MakeUpBox(Box& parent, Kind kind, Children children) {
        Box& box = NewBox(&parent, {&parent.node, &parent.style->Child("display:block"), kind});
        box.isMadeUp = true;
        Fill(box, children);
        return box;
    }

    std::vector<Child> ChildrenOf(const Box& box) {
        std::vector<Child> children;
        children.reserve(box.node->Children().size());
        for (const NodePtr& node : box.node->Children()) {
            if (!node->IsElement())
                children.push_back({&node});
            else if (Style& style = StyleOf(*node, *box.style); style.display != Display::None)
                children.push_back({&node, &style, KindOf(*node, style)});
        }
        // The head and the foot of a table may be written anywhere in it.
        if (box.kind == Kind::Table)
            std::ranges::stable_sort(children, {}, RankInTable);
        return children;
    }

    void Fill(Box& box, Children children) {
        if (box.kind != Kind::Block && box.kind != Kind::Cell)
            return AddParts(box, children);
        ItemWriter writer(m_tree, box);
        if (box.style->display == Display::ListItem && box.style->text.hasMarkerInside)
            writer.AddText(box, MarkerText(box));
        if (const std::string* caption = box.node->Is("input") ? box.node->Attribute("value") : nullptr)
            writer.AddText(box, FromUtf8(*caption));
        AddItems(box, children, writer);
        // The marker of an empty list item has a line all the same.
        if (box.style->display == Display::ListItem && box.items.empty())
            writer.AddBox(box, Item::Kind::LineBreak);
    }

    void AddItems(Box& parent, Children rest, ItemWriter& writer) {
        while (!rest.empty()) {
            if (rest.front().IsTablePart()) {
                const Children run =
                    TakeRun(rest, [](const Child& next) { return next.IsTablePart() || next.IsBlank(); });
                writer.AddBox(MakeUpBox(parent, Kind::Table, run), Item::Kind::Block);
            } else {
                AddItem(parent, rest.front(), writer);
                rest = rest.subspan(1);
            }
        }
    }

    void AddItem(Box& parent, const Child& child, ItemWriter& writer) {
        const Node& node = **child.node;
        if (!child.style)
            return writer.AddText(parent, FromUtf8(node.Text()));
        if (child.kind != Kind::Inline)
            return writer.AddBox(AddBox(&parent, child), RoleOf(*child.style));
        if (node.Is("wbr"))
            return writer.AllowBreak();

        Box& box = NewBox(&parent, child);
        if (node.Is("br"))
            return writer.AddBox(box, Item::Kind::LineBreak);
        writer.AddBox(box, Item::Kind::Start);
        AddItems(box, ChildrenOf(box), writer);
        writer.AddBox(box, Item::Kind::End);
    }

    void AddParts(Box& box, Children rest) {
        const auto isStray = [&](const Child& child) { return !IsProperPart(box, child); };
        while (!rest.empty()) {
            if (rest.front().IsBlank()) {
                rest = rest.subspan(1);
            } else if (isStray(rest.front())) {
                const Kind wrapper = box.kind == Kind::Row ? Kind::Cell : Kind::Row;
                box.parts.push_back(&MakeUpBox(box, wrapper, TakeRun(rest, isStray)));
            } else {
                box.parts.push_back(&AddBox(&box, rest.front()));
                rest = rest.subspan(1);
            }
        }
        if (box.kind == Kind::Table)
            MakeGrid(box, ColumnWidthsOf(box));
    }

    std::vector<Length> ColumnWidthsOf(const Box& table) {
        std::vector<Length> widths;
        for (const NodePtr& child : table.node->Children()) {
            if (!table.isMadeUp && child->Is("colgroup"))
                AddColumns(widths, *child, StyleOf(*child, *table.style));
        }
        return widths;
    }

    /// A group without <col> elements stands for its columns itself.
    void AddColumns(std::vector<Length>& widths, const Node& group, Style& groupStyle) {
        const auto add = [&](const Node& element, const Length& width) {
            if (widths.size() < kMostColumns)
                widths.insert(widths.end(), NumberAttribute(element, "span", 1, 1, kWidestSpan), width);
        };
        const std::size_t countBefore = widths.size();
        for (const NodePtr& column : group.Children()) {
            if (!column->Is("col"))
                continue;
            const Length& width = StyleOf(*column, groupStyle).width;
            add(*column, width.IsAuto() ? groupStyle.width : width);
        }
        if (widths.size() == countBefore)
            add(group, groupStyle.width);
    }

    BoxTree& m_tree;
    const Cascade& m_cascade;
    std::size_t m_effort = 0;
};

} // namespace

void BuildBoxes(BoxTree& tree, const NodePtr& root, const Cascade& cascade, Style& origin) {
    Builder(tree, cascade).AddRoot(root, origin);
}

} // namespace Platform::Html
