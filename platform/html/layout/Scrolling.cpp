#include "platform/html/layout/Scrolling.h"

#include "platform/Rect.h"
#include "platform/html/layout/Placement.h"
#include "platform/html/layout/Sizes.h"

#include <algorithm>

namespace Platform::Html {
namespace {

/// The window and the bars together.
RECT FrameOf(const Box& box) {
    return LocationOf(box, box.parent ? HtmlBox::Padding : HtmlBox::Border);
}

} // namespace

RECT InView(RECT place, const Box* frame) {
    for (; frame; frame = frame->frame)
        OffsetRect(&place, -frame->scrolling->position.x, -frame->scrolling->position.y);
    return place;
}

RECT VisibleWindowOf(const Box* frame) {
    RECT visible{-kFarthestCoordinate, -kFarthestCoordinate, kFarthestCoordinate, kFarthestCoordinate};
    for (; frame; frame = frame->frame) {
        const RECT window = ScrollWindowOf(*frame);
        IntersectRect(&visible, &visible, &window);
    }
    return visible;
}

RECT LocationOf(const Box& box, HtmlBox kind) {
    const RECT place = InView(box.place, box.frame);
    const auto& [margin, border, padding] = box.edges;
    switch (kind) {
    case HtmlBox::Margin: return Inset(place, {-margin.top, -margin.right, -margin.bottom, -margin.left});
    case HtmlBox::Border: return place;
    case HtmlBox::Padding: return Inset(place, border);
    default: return Inset(Inset(place, border), padding);
    }
}

RECT ScrollWindowOf(const Box& box) {
    RECT window = FrameOf(box);
    window.right = std::max(window.left, window.right - static_cast<LONG>(BarRoom(box, true)));
    window.bottom = std::max(window.top, window.bottom - static_cast<LONG>(BarRoom(box, false)));
    return window;
}

HtmlScrollInfo ScrollInfoOf(const Box& box) {
    const RECT window = ScrollWindowOf(box);
    const SIZE view{Width(window), Height(window)};
    return box.scrolling ? HtmlScrollInfo{box.scrolling->position, view, box.scrolling->content}
                         : HtmlScrollInfo{{}, view, view};
}

std::optional<ScrollBar> BarOf(const Box& box, bool vertical) {
    if (BarRoom(box, vertical) == 0)
        return std::nullopt;
    const RECT frame = FrameOf(box);
    const RECT window = ScrollWindowOf(box);
    const auto [position, view, content] = ScrollInfoOf(box);
    if (vertical)
        return ScrollBar({window.right, frame.top, frame.right, window.bottom}, true, view.cy, content.cy, position.y);
    return ScrollBar({frame.left, window.bottom, window.right, frame.bottom}, false, view.cx, content.cx, position.x);
}

void ScrollTo(Box& box, POINT position) {
    if (!box.scrolling)
        return;
    const HtmlScrollInfo info = ScrollInfoOf(box);
    box.scrolling->position = {std::clamp(position.x, 0, std::max(0, info.content.cx - info.view.cx)),
                               std::clamp(position.y, 0, std::max(0, info.content.cy - info.view.cy))};
}

void ResetScrollBars(Box& box) {
    const auto [across, down] = box.scrolling->overflow;
    box.scrolling->hasBar = {across == Overflow::Scroll, down == Overflow::Scroll};
}

/// The vertical bar comes first: content that only fills the width needs no other once it is laid out narrower.
bool AddNeededScrollBars(Box& box) {
    Scrolling& scrolling = *box.scrolling;
    const auto addBar = [&](bool vertical, bool isNeeded) {
        return isNeeded && scrolling.overflow[vertical] == Overflow::Auto &&
               !std::exchange(scrolling.hasBar[vertical], true);
    };
    const HtmlScrollInfo info = ScrollInfoOf(box);
    return addBar(true, info.content.cy > info.view.cy) || addBar(false, info.content.cx > info.view.cx);
}

} // namespace Platform::Html
