#pragma once

#include "platform/Types.h"

#include <optional>
#include <string>

namespace Platform {

/// As "#RRGGBB".
std::wstring ColourName(COLORREF colour);

/// The "#" may be missing.
std::optional<COLORREF> ColourNamed(std::wstring name);

void PaintSwatch(HDC dc, const RECT& rect, COLORREF colour);

} // namespace Platform
