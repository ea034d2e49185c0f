#pragma once

#include "platform/Types.h"

namespace jqMap {
class JQCallout;
}

// Where a callout's frame may stand. All in the pixels of the map window; `area` is what its panels leave free.

/// Between the frame and the anchor that it stands above.
constexpr int kCalloutTailLength = 23;

/// Makes the page of a callout that is laid out so small that its frame fits into the area. One that loses height for
/// this takes the width that there is, so that fewer of its lines wrap.
void ShrinkToArea(jqMap::JQCallout& callout, const RECT& area);

/// The move that brings the frame into the area.
POINT ShiftIntoArea(const RECT& frame, const RECT& area);

/// The frame, which stands above its anchor, shifted into the area; and, where it would then cover the anchor, moved on
/// to the side that has more room. The result may still cover the anchor or reach out of a small area.
RECT EscapeFromAnchor(const RECT& frame, POINT anchor, const RECT& area);

/// The nearest place at which the frame is inside the area and off the anchor, which may be where it is. Without such
/// a place it covers the anchor. One that is too large begins where the area does.
RECT NearestReadablePlace(const RECT& frame, POINT anchor, const RECT& area);

/// By how much a frame that has no place off the anchor must get lower to stand above or below it. 0 for one that has a
/// place, and where too little of its page would be left.
int HeightToGiveUp(const RECT& frame, POINT anchor, const RECT& area);
