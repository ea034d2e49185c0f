#pragma once

#include "platform/printing/Printers.h"

namespace Platform {

/// Lets the user choose among the printer's own features. `mode` keeps what differs from the defaults.
void ChooseFeatures(HWND owner, DEVMODEW& mode);

} // namespace Platform
