#pragma once

#include "platform/Types.h"

/// A warning box over the active window.
void ShowPrintWarning(UINT text);
