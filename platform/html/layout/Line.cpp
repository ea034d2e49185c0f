#include "platform/html/layout/Line.h"

#include "platform/html/layout/IntrinsicWidths.h"
#include "platform/html/paint/Font.h"

#include <algorithm>
#include <cmath>

namespace Platform::Html {
namespace {

using Kind = Item::Kind;

/// An element that goes on over many lines takes memory on each of them.
constexpr std::size_t kStepsPerOpenInline = 16;

/// How far a line of this style reaches above its baseline.
float AscentWithLeading(const InheritedStyle& style) {
    const Font& font = *style.font;
    return font.Ascent() + std::floor((LineHeightOf(style) - font.Ascent() - font.Descent()) / 2);
}

/// From the top of its margin. A box without lines stands on the baseline with its lower margin.
float BaselineOfAtom(const Box& box) {
    const auto own = box.kind == Box::Kind::Table ? box.firstBaseline : box.lastBaseline;
    return own && !box.scrolling ? box.edges.margin.top + box.contentShift + *own : box.OuterHeight();
}

/// How far the baseline of a box lies below that of the element around it.
float ShiftOf(const ComputedStyle& style, const InheritedStyle& around, float above, float below) {
    switch (style.verticalAlign) {
    case VerticalAlign::Middle: return std::round((above - below - around.font->XHeight()) / 2);
    case VerticalAlign::OnBaseline: return (above - below) / 2;
    case VerticalAlign::TextTop: return above - around.font->Ascent();
    case VerticalAlign::TextBottom: return around.font->Descent() - below;
    case VerticalAlign::Sub: return around.fontSize / 5 + 1;
    case VerticalAlign::Super: return -(around.fontSize / 3 + 1);
    case VerticalAlign::Raised: return -style.raise.OrZero(LineHeightOf(style.text));
    default: return 0;
    }
}

float ShareOfSpareRoom(TextAlign align) {
    if (align == TextAlign::Centre || align == TextAlign::CentreAll)
        return 0.5f;
    return align == TextAlign::Right || align == TextAlign::RightAll ? 1 : 0;
}

/// Where the blanks begin that end a line.
const Item* EndOfContent(std::span<const Item> items) {
    const auto last = std::find_if(items.rbegin(), items.rend(), std::mem_fn(&Item::IsContent));
    return std::to_address(last.base());
}

/// What each blank has to grow by for the items to fill a width.
float StretchToFill(std::span<const Item> items, float width) {
    for (const Item& item : items)
        width -= AdvanceOf(item);
    const auto blanks = std::ranges::count(items, Kind::Blank, &Item::kind);
    return blanks > 0 && width > 0 ? width / blanks : 0;
}

} // namespace

float LineHeightOf(const InheritedStyle& style) {
    return style.lineHeight.IsAuto() ? style.font->NormalLineHeight() : style.lineHeight.OrZero(style.fontSize);
}

float AdvanceOf(const Item& item) {
    const Edges& edges = item.box->edges;
    switch (item.kind) {
    case Kind::Start: return edges.margin.left + edges.RimLeft();
    case Kind::End: return edges.margin.right + edges.RimRight();
    case Kind::Atom: return item.box->OuterWidth();
    default: return item.width;
    }
}

Line::Line(Context& context, Box& block, std::vector<Box*>& openInlines)
    : m_context(context), m_block(block), m_openInlines(openInlines), m_firstFragment(block.fragments.size()) {
    const float above = AscentWithLeading(block.style->text);
    m_groups.push_back({VerticalAlign::Baseline, above, LineHeightOf(block.style->text) - above});
    m_levels.push_back({&block, 0, 0});
    context.Spend(1 + kStepsPerOpenInline * openInlines.size());
    for (Box* box : openInlines)
        StartInline(*box, false);
}

void Line::Set(std::span<const Item> items, const Item* next, const Lane& room, float top) {
    const TextAlign align = m_block.style->text.align;
    const Item* const contentEnd = EndOfContent(items);
    const bool isWrapped = next && std::ranges::count(items, Kind::LineBreak, &Item::kind) == 0;
    const bool isJustified = align == TextAlign::Justify && isWrapped;
    const float stretch =
        isJustified ? StretchToFill({items.data(), contentEnd}, room.Width() - HyphenWidth(*next)) : 0;

    for (const Item& item : items) {
        if (item.kind != Kind::Blank || &item < contentEnd)
            Add(item, stretch);
        if (&item + 1 == contentEnd && isWrapped && next->breakBefore == Item::Break::WithHyphen)
            AddText(*item.box, kShownHyphen, HyphenWidth(*next), false);
    }
    while (m_levels.size() > 1)
        EndInline(false);

    AlignGroups(top);
    MoveIntoPlace(room, room.left + std::max(0.0f, room.Width() - m_x) * ShareOfSpareRoom(align), top);
}

void Line::Add(const Item& item, float stretch) {
    Box& box = *item.box;
    if (item.IsContent() || item.kind == Kind::LineBreak || AdvanceOf(item) != 0)
        m_isEmpty = false;
    switch (item.kind) {
    case Kind::Word: return AddText(box, m_context.TextOf(item), item.width, stretch == 0);
    case Kind::Blank: return AddText(box, m_context.TextOf(item), item.width + stretch, true);
    case Kind::Atom: return AddAtom(box);
    case Kind::Start: m_openInlines.push_back(&box); return StartInline(box, true);
    case Kind::End: m_openInlines.pop_back(); return EndInline(true);
    case Kind::Float:
    case Kind::OutOfFlow: return AddFragment({Fragment::Kind::Child, &box, m_x}, m_levels.back());
    default: return;
    }
}

void Line::AddText(Box& owner, std::wstring_view text, float width, bool mayJoin) {
    Fragment* last = m_groupOfFragment.empty() ? nullptr : &m_block.fragments.back();
    if (mayJoin && last && last->kind == Fragment::Kind::Text && last->box == &owner &&
        last->text.data() + last->text.size() == text.data()) {
        last->text = {last->text.data(), last->text.size() + text.size()};
        last->width += width;
    } else {
        const Font& font = *owner.style->text.font;
        const float ascent = font.Ascent();
        AddFragment({Fragment::Kind::Text, &owner, m_x, -ascent, width, ascent + font.Descent(), text},
                    m_levels.back());
    }
    m_x += width;
}

void Line::AddAtom(Box& box) {
    const float above = BaselineOfAtom(box);
    const Level level = Align(box, above, box.OuterHeight() - above);
    AddFragment({Fragment::Kind::Child, &box, m_x + box.edges.margin.left, box.edges.margin.top - above}, level);
    m_x += box.OuterWidth();
}

void Line::StartInline(Box& box, bool hasStart) {
    const InheritedStyle& text = box.style->text;
    const float above = AscentWithLeading(text);
    Level level = Align(box, above, LineHeightOf(text) - above);
    level.fragment = m_block.fragments.size();
    m_levels.push_back(level);

    m_x += hasStart ? box.edges.margin.left : 0;
    const float height = text.font->Ascent() + text.font->Descent() + box.edges.RimHeight();
    AddFragment({Fragment::Kind::Inline, &box, m_x, -text.font->Ascent() - box.edges.RimTop(), 0, height, {}, hasStart},
                level);
    m_x += hasStart ? box.edges.RimLeft() : 0;
}

void Line::EndInline(bool hasEnd) {
    Fragment& fragment = m_block.fragments[m_levels.back().fragment];
    m_levels.pop_back();
    m_x += hasEnd ? fragment.box->edges.RimRight() : 0;
    fragment.width = m_x - fragment.x;
    fragment.hasEnd = hasEnd;
    m_x += hasEnd ? fragment.box->edges.margin.right : 0;
}

/// Makes room in the line for a box that reaches so far above and below its own baseline.
Line::Level Line::Align(const Box& box, float above, float below) {
    const VerticalAlign align = box.style->verticalAlign;
    if (align == VerticalAlign::Top || align == VerticalAlign::Bottom) {
        m_groups.push_back({align, above, below});
        return {&box, m_groups.size() - 1, 0};
    }
    const Level& around = m_levels.back();
    const float shift = around.shift + ShiftOf(*box.style, around.box->style->text, above, below);
    Group& group = m_groups[around.group];
    group.above = std::max(group.above, above - shift);
    group.below = std::max(group.below, below + shift);
    return {&box, around.group, shift};
}

void Line::AddFragment(const Fragment& fragment, const Level& level) {
    m_block.fragments.push_back(fragment);
    m_block.fragments.back().y += level.shift;
    m_groupOfFragment.push_back(level.group);
}

void Line::AlignGroups(float top) {
    Group& line = m_groups.front();
    for (const Group& group : m_groups) {
        float& growingSide = group.align == VerticalAlign::Top ? line.below : line.above;
        growingSide += std::max(0.0f, group.above + group.below - Height());
    }
    for (Group& group : m_groups)
        group.baseline = top + (group.align == VerticalAlign::Bottom ? Height() - group.below : group.above);
}

void Line::MoveIntoPlace(const Lane& room, float left, float top) {
    for (std::size_t index = 0; index < m_groupOfFragment.size(); ++index) {
        Fragment& fragment = m_block.fragments[m_firstFragment + index];
        Box& box = *fragment.box;
        const bool followsContent = fragment.x > 0;
        fragment.x += left;
        fragment.y = m_isEmpty ? top : fragment.y + m_groups[m_groupOfFragment[index]].baseline;
        fragment.height = m_isEmpty ? 0 : fragment.height;
        if (fragment.kind != Fragment::Kind::Child || box.style->floatSide != FloatSide::None)
            continue;

        // A box that is placed freely starts out where it would have been.
        if (box.style->IsOutOfFlow()) {
            fragment.x = box.style->wasInline ? fragment.x : room.left;
            fragment.y = top + (followsContent && !box.style->wasInline ? Height() : 0);
        }
        box.x = fragment.x;
        box.y = fragment.y;
    }
}

} // namespace Platform::Html
