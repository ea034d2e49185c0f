#include "platform/html/layout/Placement.h"

#include "platform/Rect.h"
#include "platform/html/layout/Blocks.h"

#include <algorithm>
#include <cmath>

namespace Platform::Html {
namespace {

struct Offset {
    float x = 0;
    float y = 0;

    Offset operator+(const Offset& other) const { return {x + other.x, y + other.y}; }
};

LONG Rounded(float length) {
    return static_cast<LONG>(std::floor(Checked(length) + 0.5f));
}

RECT Rounded(Offset corner, float width, float height) {
    return {Rounded(corner.x), Rounded(corner.y), Rounded(corner.x + width), Rounded(corner.y + height)};
}

Offset RelativeShift(const Box& box) {
    if (box.style->position != Position::Relative || !box.parent)
        return {};
    const auto along = [](const Length& start, const Length& end, float base) {
        return start.IsAuto() ? -end.OrZero(base) : start.OrZero(base);
    };
    const Sides<Length>& offset = box.style->offset;
    return {along(offset.left, offset.right, InnerWidth(*box.parent)), along(offset.top, offset.bottom, 0)};
}

/// Of a box and those around it, as long as they are inline.
Offset ShiftOfInlines(const Box* box) {
    Offset shift;
    for (; box->kind == Box::Kind::Inline; box = box->parent)
        shift = shift + RelativeShift(*box);
    return shift;
}

/// Lets the content of a frame reach a point of the page. The root's is rounded up, so that a view of that size holds
/// it.
void Reach(Box* frame, float right, float bottom) {
    if (!frame)
        return;
    const RECT inside = frame->parent ? Inset(frame->place, frame->edges.border) : RECT{};
    const float bias = frame->parent ? -kSlack : 0.5f - kSlack;
    SIZE& content = frame->scrolling->content;
    content = {std::max(content.cx, Rounded(right + bias) - inside.left),
               std::max(content.cy, Rounded(bottom + bias) - inside.top)};
}

/// One direction of a box that is placed freely.
struct FreeAxis {
    std::optional<float> start;
    std::optional<float> end;
    float length; ///< Of the box that it is placed in.

    bool IsStretched() const { return start && end; }
    float Room(float otherwise) const { return length - start.value_or(end ? 0 : otherwise) - end.value_or(0); }

    /// Of the margin box.
    float Place(float size, float otherwise, const Length& firstMargin, const Length& lastMargin) const {
        if (IsStretched() && firstMargin.IsAuto())
            return *start + (Room(0) - size) / (lastMargin.IsAuto() ? 2 : 1);
        return start.value_or(end ? length - *end - size : otherwise);
    }
};

class Placer {
public:
    explicit Placer(Context& context) : m_context(context) {}

    /// `origin` is the point of the page that the position of the box is measured from.
    void Place(Box& box, Offset origin, Box* frame) {
        origin = origin + RelativeShift(box);
        const Offset corner = origin + Offset{box.x, box.y};
        box.place = Rounded(corner, box.width, box.height);
        box.frame = frame;
        ExtendFrame(box, corner);

        if (box.isIndependent)
            origin = corner + Offset{box.edges.RimLeft(), box.edges.RimTop() + box.contentShift};
        if (box.scrolling) {
            frame = &box;
            box.scrolling->content = {};
            Reach(frame, origin.x + EndRim(box).x, origin.y + box.contentHeight + EndRim(box).y);
        }
        for (Box* part : box.parts)
            Place(*part, origin, frame);
        PlaceFragments(box, origin, frame);
    }

private:
    /// What still follows the content of a frame when it is scrolled to its end.
    static Offset EndRim(const Box& frame) {
        const Edges& edges = frame.edges;
        return frame.parent ? Offset{edges.padding.right, edges.padding.bottom}
                            : Offset{edges.RimRight(), edges.RimBottom()};
    }

    static void ExtendFrame(const Box& box, Offset corner) {
        const bool isOutermost = box.frame && box.frame == box.parent && !box.style->IsOutOfFlow();
        const float beyond = isOutermost ? box.edges.margin.right + EndRim(*box.frame).x : 0;
        Reach(box.frame, corner.x + box.width + beyond, corner.y + box.height);
    }

    /// Boxes that are placed freely come last, since they may refer to an inline element.
    void PlaceFragments(Box& block, Offset origin, Box* frame) {
        for (Fragment& fragment : block.fragments) {
            Box& box = *fragment.box;
            if (fragment.kind != Fragment::Kind::Child)
                PlaceRun(fragment, origin + ShiftOfInlines(&box), frame);
            else if (!box.style->IsOutOfFlow())
                PlaceChild(box, origin + ShiftOfInlines(box.parent), frame);
        }
        for (const Fragment& fragment : block.fragments) {
            if (fragment.kind == Fragment::Kind::Child && fragment.box->style->IsOutOfFlow())
                PlaceFreely(*fragment.box, origin + ShiftOfInlines(fragment.box->parent));
        }
    }

    static void PlaceRun(Fragment& fragment, Offset origin, Box* frame) {
        const Offset corner = origin + Offset{fragment.x, fragment.y};
        fragment.place = Rounded(corner, fragment.width, fragment.height);
        fragment.remainder = {corner.x - fragment.place.left, corner.y - fragment.place.top};
        Reach(frame, corner.x + fragment.width, 0);
        if (fragment.kind != Fragment::Kind::Inline)
            return;
        Box& box = *fragment.box;
        box.frame = frame;
        if (fragment.hasStart)
            box.place = fragment.place;
        else
            Include(box, fragment.place);
    }

    void PlaceChild(Box& box, Offset origin, Box* frame) {
        Place(box, origin, frame);
        const bool isBlock = box.style->display >= Display::Block && box.style->floatSide == FloatSide::None;
        for (Box* around = box.parent; isBlock && around->kind == Box::Kind::Inline; around = around->parent)
            Include(*around, box.place);
    }

    static void Include(Box& inlineBox, const RECT& part) {
        if (!IsRectEmpty(&part))
            UnionRect(&inlineBox.place, &inlineBox.place, &part);
    }

    void PlaceFreely(Box& box, Offset origin) {
        const bool isFixed = box.style->position == Position::Fixed;
        Box* around = box.parent;
        while (around->parent && (isFixed || around->style->position == Position::Static))
            around = around->parent;

        const RECT area = Inset(around->place, around->edges.border);
        const Space space{Width(area) - BarRoom(*around, true), Height(area) - BarRoom(*around, false)};
        const Offset corner{static_cast<float>(area.left), static_cast<float>(area.top)};
        LayOutFreely(box, space, {origin.x + box.x - corner.x, origin.y + box.y - corner.y});
        Place(box, corner, isFixed ? nullptr : around->scrolling ? around : around->frame);
    }

    /// `usual` is where it would have been.
    void LayOutFreely(Box& box, const Space& space, Offset usual) {
        const Sides<Length>& offset = box.style->offset;
        const FreeAxis across{offset.left.Of(space.width), offset.right.Of(space.width), space.width};
        const FreeAxis down{offset.top.Of(space.height), offset.bottom.Of(space.height), *space.height};
        const float height = down.Room(0) - EdgesOf(box, space.width).margin.Vertical();
        LayOutIndependent(m_context, box, space, across.Room(usual.x), !across.IsStretched(),
                          down.IsStretched() ? std::optional(height) : std::nullopt);

        const Sides<Length>& margin = box.style->margin;
        box.x = across.Place(box.OuterWidth(), usual.x, margin.left, margin.right) + box.edges.margin.left;
        box.y = down.Place(box.OuterHeight(), usual.y, margin.top, margin.bottom) + box.edges.margin.top;
    }

    Context& m_context;
};

} // namespace

void PlaceOnPage(Context& context, Box& root) {
    Placer(context).Place(root, {}, nullptr);
}

RECT Inset(const RECT& rect, const Sides<float>& by) {
    const auto whole = [](float width) {
        return static_cast<LONG>(std::lround(std::clamp<float>(width, -kFarthestCoordinate, kFarthestCoordinate)));
    };
    return {rect.left + whole(by.left), rect.top + whole(by.top), rect.right - whole(by.right),
            rect.bottom - whole(by.bottom)};
}

} // namespace Platform::Html
