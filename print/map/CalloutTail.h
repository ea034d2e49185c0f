#pragma once

#include "platform/Types.h"

#include <array>
#include <optional>

/// The pointer of a printed callout, which grows out of one side of its frame. The two base points lie on that side, in
/// the order in which a clockwise walk around the frame meets them.
struct CalloutTail {
    enum Side : int { Top, Right, Bottom, Left };

    Side side;
    POINT from;
    POINT to;
};

/// How far a tail stays away from the frame's corners, and how wide it begins.
struct CalloutTailSize {
    SIZE inset;
    SIZE base; ///< On a level side, and on an upright one.
};

/// None for an anchor that the frame covers or touches, or that lies on the line of its bottom.
std::optional<CalloutTail> FindCalloutTail(const RECT& frame, POINT anchor, const CalloutTailSize& size);

/// A closed line around the frame and its tail.
std::array<POINT, 8> GetCalloutOutline(const RECT& frame, POINT anchor, const CalloutTail& tail);
