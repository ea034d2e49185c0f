#include "print/map/CalloutTail.h"

#include <algorithm>

std::optional<CalloutTail> FindCalloutTail(const RECT& frame, POINT anchor, const CalloutTailSize& size) {
    const bool above = anchor.y < frame.top;
    const bool below = anchor.y > frame.bottom;
    if (above || below) {
        const bool atLeft = anchor.x < (frame.left + frame.right) / 2;
        const LONG left = atLeft ? frame.left + size.inset.cx : frame.right - size.inset.cx - size.base.cx;
        const LONG right = left + size.base.cx;
        if (above)
            return CalloutTail{CalloutTail::Top, {left, frame.top}, {right, frame.top}};
        return CalloutTail{CalloutTail::Bottom, {right, frame.bottom - 1}, {left, frame.bottom - 1}};
    }

    if (anchor.y == frame.bottom || (anchor.x >= frame.left && anchor.x <= frame.right))
        return std::nullopt;
    const LONG highest = frame.top + size.inset.cy;
    const LONG lowest = frame.bottom - size.inset.cy - size.base.cy;
    const LONG top = std::min(std::max(anchor.y - size.base.cy / 2, highest), lowest);
    const LONG bottom = top + size.base.cy;
    if (anchor.x < frame.left)
        return CalloutTail{CalloutTail::Left, {frame.left, bottom}, {frame.left, top}};
    return CalloutTail{CalloutTail::Right, {frame.right - 1, top}, {frame.right - 1, bottom}};
}

std::array<POINT, 8> GetCalloutOutline(const RECT& frame, POINT anchor, const CalloutTail& tail) {
    const LONG right = frame.right - 1, bottom = frame.bottom - 1;
    const POINT corners[] = {{frame.left, frame.top}, {right, frame.top}, {right, bottom}, {frame.left, bottom}};
    std::array<POINT, 8> outline;
    auto next = outline.begin();
    for (int side = CalloutTail::Top; side <= CalloutTail::Left; ++side) {
        *next++ = corners[side];
        if (side == tail.side)
            next = std::ranges::copy(std::array{tail.from, anchor, tail.to}, next).out;
    }
    *next = corners[0];
    return outline;
}
