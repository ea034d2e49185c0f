#pragma once

#include "platform/Types.h"

namespace Platform {

constexpr int kMessageIconSide = 32;

/// `icon` is one of MessageBox.h's MB_ICON values.
void PaintMessageIcon(HDC dc, POINT origin, UINT icon);

} // namespace Platform
