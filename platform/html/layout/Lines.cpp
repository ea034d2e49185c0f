#include "platform/html/layout/Lines.h"

#include "platform/html/layout/Blocks.h"
#include "platform/html/layout/IntrinsicWidths.h"
#include "platform/html/layout/Line.h"
#include "platform/html/layout/LongWords.h"

namespace Platform::Html {
namespace {

using Kind = Item::Kind;

/// The ends of elements stay on the line of a line break before them.
std::size_t PastEnds(std::span<const Item> items, std::size_t index) {
    while (index < items.size() && items[index].kind == Kind::End)
        ++index;
    return index;
}

} // namespace

Lines::Lines(Context& context, Flow& flow, Box& block, const Space& space, const Lane& lane)
    : m_context(context), m_flow(flow), m_block(block), m_space(space), m_lane(lane),
      m_indent(block.style->text.indent.OrZero(space.width)) {}

void Lines::Place(std::span<const Item> items) {
    SizeBoxes(items);
    m_lastFloat = nullptr;
    const std::vector<Item> cut = CutLongWords(m_context, items, m_lane.Width(), m_indent);
    if (!cut.empty())
        items = cut;
    while (!items.empty()) {
        items = items.subspan(PlaceLine(items));
        m_indent = 0;
    }
    m_indent = 0; // Also when the block starts with another block.
}

void Lines::SizeBoxes(std::span<const Item> items) {
    for (const Item& item : items) {
        if (item.kind == Kind::Atom || item.kind == Kind::Float)
            LayOutIndependent(m_context, *item.box, m_space, m_space.width, true);
        else if (item.kind == Kind::Start)
            item.box->edges = EdgesOf(*item.box, m_space.width);
    }
}

/// Returns how many items it took.
std::size_t Lines::PlaceLine(std::span<const Item> items) {
    m_top = m_flow.NextTop();
    std::optional<std::size_t> count = CountFitting(items);
    while (!count) {
        m_top = m_flow.floats.NextEnd(m_top);
        count = CountFitting(items);
    }

    Line line(m_context, m_block, m_openInlines);
    line.Set(items.first(*count), *count < items.size() ? &items[*count] : nullptr,
             {m_room.left + m_indent, m_room.right}, m_top);
    if (!line.IsEmpty()) {
        m_flow.Start();
        m_flow.MoveTo(m_top + line.Height());
        m_flow.baselines.push_back(line.Baseline());
    }

    for (Box* box : std::exchange(m_floatsBelow, {}))
        m_flow.floats.Place(*box, m_lane, m_flow.NextTop());
    for (const Item& item : items.first(*count)) {
        if (item.kind == Kind::LineBreak && item.box->node->Is("br"))
            m_flow.MoveTo(m_flow.floats.Below(item.box->style->clear, m_flow.Bottom()));
    }
    return *count;
}

/// Nothing when not even the first word fits beside the floats.
std::optional<std::size_t> Lines::CountFitting(std::span<const Item> items) {
    FindRoom();
    float used = m_indent;
    float blanks = 0; // They take no room at the end of a line.
    bool hasContent = false;
    bool overflows = false;
    std::size_t lastBreak = 0;
    std::size_t lastResort = 0;

    for (std::size_t index = 0; index < items.size(); ++index) {
        const Item& item = items[index];
        if (hasContent && item.breakBefore != Item::Break::No) {
            if (overflows)
                return index;
            if (item.breakBefore == Item::Break::IfNeeded)
                lastResort = index;
            else if (lastBreak == 0 || used + HyphenWidth(item) <= m_room.Width() + kSlack)
                lastBreak = index;
        }
        if (item.kind == Kind::LineBreak)
            return PastEnds(items, index + 1);
        if (item.kind == Kind::Float)
            MeetFloat(item, used);

        if (item.kind == Kind::Blank)
            blanks += AdvanceOf(item);
        else
            used += AdvanceOf(item) + (item.IsContent() ? std::exchange(blanks, 0) : 0);
        hasContent |= item.IsContent();
        if (!hasContent || overflows || used <= m_room.Width() + kSlack)
            continue;

        if (lastBreak == 0 && m_room != m_lane && m_block.style->text.Wraps()) {
            m_context.Spend(index);
            return std::nullopt;
        }
        if (lastBreak != 0 || lastResort != 0)
            return lastBreak != 0 ? lastBreak : lastResort;
        overflows = true;
    }
    return items.size();
}

/// A float stands beside the line that it comes in, if what is there already leaves it room.
void Lines::MeetFloat(const Item& item, float used) {
    if (m_lastFloat && &item <= m_lastFloat)
        return;
    m_lastFloat = &item;
    if (!m_floatsBelow.empty() || (used > m_indent && used + item.box->OuterWidth() > m_room.Width() + kSlack)) {
        m_floatsBelow.push_back(item.box);
        return;
    }
    m_flow.floats.Place(*item.box, m_lane, m_top);
    FindRoom();
}

void Lines::FindRoom() {
    m_room = m_flow.floats.FreePart(m_lane, m_top, LineHeightOf(m_block.style->text));
}

} // namespace Platform::Html
