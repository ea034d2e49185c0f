#pragma once

// The buttons that stand for controls which the ribbon has no room for. Each fills its popup with new clones when it
// opens, and lets them go at the next idle update after it has closed: a clone may close it from its own handler.

#include "platform/ribbon/CXTPControl.h"

class CXTPControls;
class CXTPRibbonGroup;

namespace Platform::Ribbon {

/// Its popup looks like the group.
CXTPControlPtr MakeCollapsedGroupButton(const CXTPRibbonGroup& group);

/// Its menu holds those of the controls that are visible, but not shown.
CXTPControlPtr MakeOverflowButton(const CXTPControls& controls);

} // namespace Platform::Ribbon
