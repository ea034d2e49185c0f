#pragma once

#include "platform/Types.h"

namespace jqMap {
class IJQMapView;
}

// The tools and the history of a map view, for a window that has no other controls for them.

/// Shows them as a menu at a screen point, and carries out the choice.
void RunMapMenu(jqMap::IJQMapView& view, POINT screenPoint);

/// False when the key, with the modifiers that are down, is no command's.
bool RunMapShortcut(jqMap::IJQMapView& view, UINT key);
