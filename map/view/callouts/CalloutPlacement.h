#pragma once

#include "platform/Types.h"

namespace jqMap {

class JQCallout;

/// Gives a shown callout, which has its draw helper, a place within the free area of the window and marks it as placed:
/// above its anchor, or else below, to the right or to the left, wherever there is room. The map does not move.
void PlaceBesideAnchor(JQCallout& callout, const RECT& freeArea);

} // namespace jqMap
