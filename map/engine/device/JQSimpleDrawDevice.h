#pragma once

#include "map/engine/device/JQGraphLibScaleDevice.h"

namespace jqMap {

/// Draws symbols into a context that stays the caller's; knows no map coordinates.
class JQSimpleDrawDevice : public JQGraphLibScaleDevice, public IJQDeviceGraphic {
public:
    JQSimpleDrawDevice(HDC dc, const RECT& rect) : JQGraphLibScaleDevice(rect), m_dc(dc) {
        SetPixelsPerMillimetre(GetPixelsPerMillimetre(dc));
    }

    IJQDeviceGraphic* GetGraphic() override { return this; }
    HDC GetDC() const override { return m_dc; }
    void* GetBits() const override { return nullptr; }
    void EndDraw() override {}

private:
    HDC m_dc;
};

} // namespace jqMap
