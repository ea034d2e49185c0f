#include "platform/html/layout/Blocks.h"

#include "platform/html/layout/Lines.h"
#include "platform/html/layout/Tables.h"

namespace Platform::Html {
namespace {

/// Automatic margins share what the box leaves of its lane; else the attribute "align" around it decides.
float ShareOnTheLeft(const Box& box) {
    const Sides<Length>& margin = box.style->margin;
    const TextAlign align = box.parent->style->text.align;
    if (margin.left.IsAuto())
        return margin.right.IsAuto() ? 0.5f : 1;
    if (margin.right.IsAuto())
        return 0;
    return align == TextAlign::CentreAll ? 0.5f : align == TextAlign::RightAll ? 1 : 0;
}

float LeftIn(const Lane& lane, const Box& box) {
    const float spare = std::max(0.0f, lane.Width() - box.OuterWidth());
    return lane.left + box.edges.margin.left + spare * ShareOnTheLeft(box);
}

/// Stacks the blocks and lines inside one independent box.
class Stacker {
public:
    explicit Stacker(Context& context) : m_context(context), m_flow(context) {}

    void Fill(Box& box, const Space& inside) {
        PlaceItems(box, inside, 0);
        box.contentHeight = std::max(0.0f, m_flow.floats.Below(FloatSide::Both, m_flow.Start()));
        NoteBaselines(box, 0, -box.edges.RimTop());
    }

private:
    void PlaceItems(Box& block, const Space& inside, float left) {
        m_context.Spend(1 + block.items.size());
        block.fragments.clear();
        const Lane lane{left, left + inside.width};
        Lines lines(m_context, m_flow, block, inside, lane);
        for (std::span<const Item> rest = block.items; !rest.empty();) {
            const auto next = std::ranges::find(rest, Item::Kind::Block, &Item::kind);
            lines.Place({rest.begin(), next});
            if (next == rest.end())
                break;
            PlaceBlock(*next->box, inside, lane);
            block.fragments.push_back({Fragment::Kind::Child, next->box});
            rest = {next + 1, rest.end()};
        }
    }

    void PlaceBlock(Box& box, const Space& space, const Lane& lane) {
        box.edges = EdgesOf(box, space.width);
        AddTopMargin(box);
        if (box.isIndependent)
            PlaceBesideFloats(box, space, lane);
        else
            PlaceInFlow(box, space, lane);
        m_flow.AddMargin(box.edges.margin.bottom);
    }

    void AddTopMargin(const Box& box) {
        if (box.style->clear != FloatSide::None && !m_flow.floats.AreSettled() && m_flow.IsWaiting())
            m_flow.Start();
        float margin = box.edges.margin.top;
        const float top = m_flow.NextTopAfter(margin);
        if (const float cleared = m_flow.floats.Below(box.style->clear, top); cleared > top) {
            m_flow.Clear(cleared);
            margin = std::max(0.0f, margin);
        }
        m_flow.AddMargin(margin);
    }

    void PlaceBesideFloats(Box& box, const Space& space, const Lane& lane) {
        box.y = m_flow.Start();
        while (!TryBesideFloats(box, space, lane))
            box.y = m_flow.floats.NextEnd(box.y);
        m_flow.MoveTo(box.y + box.height);
        for (const auto& baseline : {box.firstBaseline, box.lastBaseline}) {
            if (baseline && box.kind != Box::Kind::Table)
                m_flow.baselines.push_back(box.y + *baseline);
        }
    }

    /// Floats may lie in the margins of the box.
    bool TryBesideFloats(Box& box, const Space& space, const Lane& lane) {
        const Sides<float> margin = box.edges.margin;
        const Lane inside{lane.left + margin.left, lane.right - margin.right};
        const Lane free = m_flow.floats.FreePart(inside, box.y, 0);
        const Lane room{free.left - margin.left, free.right + margin.right};
        LayOutIndependent(m_context, box, space, room.Width(), IsButton(*box.node));
        box.x = LeftIn(room, box);

        const Lane left = m_flow.floats.FreePart(inside, box.y, box.height);
        return left == inside || (box.x + kSlack >= left.left && box.x + box.width <= left.right + kSlack);
    }

    void PlaceInFlow(Box& box, const Space& space, const Lane& lane) {
        box.width = UsedWidth(m_context, box, space, lane.Width(), false);
        box.x = Checked(LeftIn(lane, box));
        m_flow.Await(box);
        if (box.edges.RimTop() > 0)
            m_flow.MoveTo(m_flow.Start() + box.edges.RimTop());

        const std::size_t linesBefore = m_flow.baselines.size();
        const auto given = GivenHeight(box, space);
        PlaceItems(box, SpaceInside(box, space, given), box.x + box.edges.RimLeft());
        EndInFlow(box, space, given);
        NoteBaselines(box, linesBefore, box.y);
    }

    /// Margins pass through a box that is empty, and out of the bottom of one that just holds its content.
    void EndInFlow(Box& box, const Space& space, std::optional<float> given) {
        if (m_flow.IsWaiting()) {
            box.height = given.value_or(LimitedHeight(box, space, 0));
            if (box.height > 0)
                m_flow.MoveTo(m_flow.Start() + box.height);
            else
                m_flow.EndEmpty(box);
            return;
        }
        const float rim = box.edges.RimBottom();
        const float needed = (rim > 0 ? m_flow.NextTop() : m_flow.Bottom()) + rim - box.y;
        box.height = given.value_or(LimitedHeight(box, space, needed));
        if (given || rim > 0 || box.height != needed)
            m_flow.MoveTo(box.y + box.height);
    }

    void NoteBaselines(Box& box, std::size_t linesBefore, float top) const {
        const bool hasLines = m_flow.baselines.size() > linesBefore;
        box.firstBaseline = hasLines ? std::optional(m_flow.baselines[linesBefore] - top) : std::nullopt;
        box.lastBaseline = hasLines ? std::optional(m_flow.baselines.back() - top) : std::nullopt;
    }

    Context& m_context;
    Flow m_flow;
};

} // namespace

void LayOutIndependent(Context& context, Box& box, const Space& space, float room, bool shrinks,
                       std::optional<float> height) {
    context.Spend(1);
    box.edges = EdgesOf(box, space.width);
    if (box.kind == Box::Kind::Table)
        return LayOutTable(context, box, space, room);
    if (box.kind == Box::Kind::Replaced) {
        const Size size = ReplacedSize(context, box, box.edges, space.width, space.height);
        box.width = size.width;
        box.height = size.height;
        return;
    }

    box.width = UsedWidth(context, box, space, room, shrinks);
    if (const auto given = GivenHeight(box, space))
        height = given;
    LayOutContent(context, box, SpaceInside(box, space, height));
    const float needed = box.contentHeight + box.edges.RimHeight() + BarRoom(box, false);
    box.height = LimitedHeight(box, space, height.value_or(needed));
    box.contentShift = IsButton(*box.node) ? (box.height - needed) / 2 : 0;
}

void LayOutContent(Context& context, Box& box, const Space& inside) {
    Stacker(context).Fill(box, inside);
}

} // namespace Platform::Html
