#pragma once

#include "map/engine/device/IJQDevice.h"

namespace jqMap {

/// Of the screen for a null context.
double GetPixelsPerMillimetre(HDC dc);

/// A device that knows only its size.
class JQInfoDevice : public IJQDevice, public IJQDeviceInfo {
public:
    explicit JQInfoDevice(const RECT& rect) : m_rect(rect) {}
    JQInfoDevice(const JQInfoDevice&) = delete;
    JQInfoDevice& operator=(const JQInfoDevice&) = delete;

    IJQDeviceBufferedTransformation* GetTransform() override { return nullptr; }
    IJQDeviceInfo* GetInfo() override { return this; }
    IJQDeviceGraphLibScale* GetGraphLibScale() override { return nullptr; }
    IJQDeviceGraphic* GetGraphic() override { return nullptr; }

    RECT& GetPhysicalRect(RECT& rect) const override;
    RECT& GetPixelRect(RECT& rect) const override;

    virtual void SetDeviceRect(const RECT& rect) { m_rect = rect; }

protected:
    double m_pixelsPerMillimetre = 1.0;

private:
    RECT m_rect;
};

} // namespace jqMap
