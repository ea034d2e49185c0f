#pragma once

// How the keyboard moves among the controls of a dialog.

#include "platform/Types.h"

#include <vector>

namespace Platform {

/// The radio buttons of a control's WS_GROUP, in their order. Without such styles, a group ends at a group box or at a
/// control that is neither a radio button nor a label.
std::vector<HWND> RadioGroupOf(HWND control);

} // namespace Platform
