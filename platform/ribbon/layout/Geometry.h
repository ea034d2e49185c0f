#pragma once

#include "platform/ribbon/CXTPControl.h"

namespace Platform::Ribbon {

/// A context that only measures.
class MeasuringDC {
public:
    MeasuringDC() = default;
    ~MeasuringDC() { ReleaseDC(nullptr, m_dc); }
    MeasuringDC(const MeasuringDC&) = delete;
    MeasuringDC& operator=(const MeasuringDC&) = delete;

    operator HDC() const { return m_dc; }

private:
    HDC m_dc = GetDC(nullptr);
};

/// What the control's content needs, but the width and the height that were set for it.
SIZE SizeOf(HDC dc, const CXTPControl& control);

/// The control shows a large icon over its caption.
bool IsLarge(const CXTPControl& control);

RECT Inflated(RECT rect, int dx, int dy);
RECT ToScreen(HWND window, RECT rect);

/// Where a popup goes: under the anchor, or else above it; with `beside`, right of it, or else left, or the other way
/// round. It stays inside the work area, and is made lower or narrower for that when it must.
RECT PlacePopup(SIZE size, const RECT& anchor, bool beside, bool prefersLeft = false);

} // namespace Platform::Ribbon
