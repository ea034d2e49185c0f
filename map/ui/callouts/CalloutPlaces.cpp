#include "map/ui/callouts/CalloutPlaces.h"

#include "map/view/ViewGeometry.h"
#include "map/view/callouts/JQCallout.h"
#include "platform/Rect.h"

using jqMap::Grown;
using jqMap::Moved;

namespace {

/// A frame that comes nearer to the anchor counts as covering it.
constexpr int kClearance = 5;
constexpr int kWidenedFrame = 360;
/// Has room for the heading, the tabs and three lines.
constexpr int kLowestFrame = 130;

/// How far the frame is from each edge of the area; 0 where it reaches beyond.
RECT SpaceAround(const RECT& frame, const RECT& area) {
    return {std::max(frame.left - area.left, 0), std::max(frame.top - area.top, 0),
            std::max(area.right - frame.right, 0), std::max(area.bottom - frame.bottom, 0)};
}

RECT Inside(const RECT& frame, const RECT& area) {
    const int left = std::max(std::min(frame.left, area.right - Width(frame)), area.left);
    const int top = std::max(std::min(frame.top, area.bottom - Height(frame)), area.top);
    return Moved(frame, left - frame.left, top - frame.top);
}

bool Covers(const RECT& frame, POINT anchor) {
    const RECT reach = Grown(frame, kClearance);
    return PtInRect(&reach, anchor);
}

} // namespace

void ShrinkToArea(jqMap::JQCallout& callout, const RECT& area) {
    const RECT frame = callout.GetOuterRect();
    const int excess = std::max(Height(frame) - Height(area), 0);
    const int wanted = excess == 0 ? Width(frame) : std::max(Width(frame), kWidenedFrame);

    RECT page = callout.GetContentRect();
    page.right += std::min(wanted, Width(area)) - Width(frame);
    page.bottom -= excess;
    if (page != callout.GetContentRect() && !IsRectEmpty(&page))
        callout.SetContentRect(page);
}

POINT ShiftIntoArea(const RECT& frame, const RECT& area) {
    return {std::max(area.left - frame.left, 0) - std::max(frame.right - area.right, 0),
            std::max(area.top - frame.top, 0) - std::max(frame.bottom - area.bottom, 0)};
}

RECT EscapeFromAnchor(const RECT& frame, POINT anchor, const RECT& area) {
    const int gap = anchor.y - frame.bottom;
    const POINT shift = ShiftIntoArea(frame, area);
    RECT reach = Grown(Moved(frame, shift.x, shift.y), kClearance);
    const RECT space = SpaceAround(reach, area);

    if (PtInRect(&reach, anchor) && area.top < anchor.y && anchor.y < area.bottom) {
        if (space.left > space.right && space.left >= Width(frame))
            OffsetRect(&reach, anchor.x - gap - reach.right, 0);
        else if (space.right > space.left && space.right >= Width(frame))
            OffsetRect(&reach, anchor.x + gap - reach.left, 0);
        else if (space.top < Height(reach) && space.bottom < Height(reach))
            OffsetRect(&reach, anchor.x - reach.left, 0);
    }

    if (PtInRect(&reach, anchor)) {
        if (space.top > space.bottom && space.top >= Height(frame))
            OffsetRect(&reach, 0, anchor.y - gap - reach.bottom);
        else if (space.bottom > space.top && space.bottom >= Height(frame))
            OffsetRect(&reach, 0, anchor.y + gap - reach.top);
        else
            OffsetRect(&reach, anchor.x - reach.left, 0);
    }
    return Grown(reach, -kClearance);
}

RECT NearestReadablePlace(const RECT& frame, POINT anchor, const RECT& area) {
    const RECT inside = Inside(frame, area);
    if (!Covers(inside, anchor))
        return inside;

    const RECT around = Grown({anchor.x, anchor.y, anchor.x, anchor.y}, kCalloutTailLength);
    std::vector<RECT> places{Inside(Moved(inside, 0, around.top - inside.bottom), area),
                             Inside(Moved(inside, around.right - inside.left, 0), area),
                             Inside(Moved(inside, around.left - inside.right, 0), area),
                             Inside(Moved(inside, 0, around.bottom - inside.top), area)};
    std::erase_if(places, [&](const RECT& place) { return Covers(place, anchor); });

    const auto distance = [&](const RECT& place) {
        return std::abs(place.left - inside.left) + std::abs(place.top - inside.top);
    };
    return places.empty() ? inside : std::ranges::min(places, {}, distance);
}

int HeightToGiveUp(const RECT& frame, POINT anchor, const RECT& area) {
    if (!Covers(NearestReadablePlace(frame, anchor, area), anchor))
        return 0;

    const int room = std::max(anchor.y - area.top, area.bottom - anchor.y) - kCalloutTailLength;
    return room < kLowestFrame ? 0 : std::max(Height(frame) - room, 0);
}
