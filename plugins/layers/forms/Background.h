#pragma once

#include "platform/windows/Windows.h"

namespace LumoLayer {

/// For WM_PAINT of a window that shows nothing but its controls.
void PaintBackground(HWND window, HBRUSH brush);

} // namespace LumoLayer
