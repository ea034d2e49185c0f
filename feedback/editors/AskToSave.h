#pragma once

#include "platform/windows/Windows.h"

namespace Feedback {

/// Before a dialog closes by Escape or its close box with changes in it: IDYES to take them over, IDNO to drop them, or
/// IDCANCEL to go on.
int AskToSave(HWND dialog);

} // namespace Feedback
