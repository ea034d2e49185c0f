#include "map/engine/device/JQInfoDevice.h"

#include "map/engine/geometry/GeoPoint.h"
#include "platform/drawing/Drawing.h"

namespace jqMap {

double GetPixelsPerMillimetre(HDC dc) {
    const HDC screen = dc ? nullptr : CreateCompatibleDC(nullptr);
    const double pixels = GetDeviceCaps(dc ? dc : screen, HORZRES);
    const double millimetres = GetDeviceCaps(dc ? dc : screen, HORZSIZE);
    if (screen)
        DeleteDC(screen);
    return millimetres > 0 ? pixels / millimetres : 1.0;
}

RECT& JQInfoDevice::GetPhysicalRect(RECT& rect) const {
    const auto tenths = [this](int pixels) {
        return ToCoordinate(std::trunc(pixels / m_pixelsPerMillimetre + 0.5) * 10);
    };
    return rect = {0, 0, tenths(Width(m_rect)), tenths(Height(m_rect))};
}

RECT& JQInfoDevice::GetPixelRect(RECT& rect) const {
    return rect = {0, 0, Width(m_rect), Height(m_rect)};
}

} // namespace jqMap
