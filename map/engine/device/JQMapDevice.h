#pragma once

#include "map/engine/device/JQTransformationDevice.h"
#include "map/engine/device/MemoryBitmap.h"
#include "platform/drawing/Drawing.h"

namespace jqMap {

/// A device with a 32-bit bitmap of its own. One pass is SetAntialiasing, Clear, drawing, EndDraw. An antialiased
/// pass draws at twice the size; EndDraw reduces the picture and switches antialiasing off.
class JQMapDevice : public JQTransformationDevice, public IJQDeviceGraphic {
public:
    /// Takes the reference's resolution. Without a reference it has the screen's, and no context to draw on.
    JQMapDevice(HDC reference, const IJQMapProject* project, const RECT& rect);
    JQMapDevice(HDC reference, const MapSpace& space, const RECT& rect);
    ~JQMapDevice() override;

    IJQDeviceGraphic* GetGraphic() override { return this; }
    HDC GetDC() const override { return m_dc; }
    void* GetBits() const override;
    void EndDraw() override;

    void SetDeviceRect(const RECT& rect) override;
    double GetSymbolScaleFactor(const SymbolScale& scale) const override;
    void ScalePoints(POINT* points, std::size_t count, const SymbolScale* scale = nullptr) const override;
    int ToDevicePixels(int tenths) const override;
    int FromDevicePixels(int pixels) const override;

    void SetAntialiasing(bool on);
    /// Starts a pass: prepares clipping and fills the whole bitmap. Raises std::runtime_error when there can be none.
    void Clear(const GeoRect* area, COLORREF colour);
    void BlitFrom(const MemoryBitmap& source);
    /// Gives the target the device's size first.
    void CopyTo(MemoryBitmap& target) const;
    /// Of the single-size bitmap; all zero while there is none.
    const BITMAPINFO& GetBitmapInfo() const { return m_bitmap.GetInfo(); }

private:
    void UpdateDpiFactor() override;
    int Oversampling() const { return m_transform.IsAntialiased() ? 2 : 1; }
    void ProvideBitmap(DibSection& bitmap, SIZE size, const char* noMemory, const char* failure);

    HDC m_dc = nullptr;
    HGDIOBJ m_stockBitmap = nullptr;
    DibSection m_bitmap;
    DibSection m_antialiasBitmap;
    bool m_drawsDoubleSize = false;
    bool m_finished = true;
};

} // namespace jqMap
