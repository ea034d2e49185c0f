#pragma once

#include "map/engine/device/JQTransformationDevice.h"
#include "map/engine/device/MemoryBitmap.h"
#include "platform/drawing/Drawing.h"

namespace jqMap {

/// A device with a 32-bit bitmap of its own. One pass is SetOversampling, Clear, drawing, EndDraw, which switches
/// oversampling off. What is drawn then lies in single-size coordinates over the picture, which stays as fine as it is.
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
    void ScalePointByDpi(POINT& result, const POINT& point) override;
    int ToDevicePixels(int tenths) const override;
    int FromDevicePixels(int pixels) const override;

    void SetOversampling(const Oversampling& oversampling);
    void SetAntialiasing(bool on) { SetOversampling({.smooth = on}); }
    /// Starts a pass: prepares clipping and fills the whole bitmap. Raises std::runtime_error when there can be none.
    void Clear(const GeoRect* area, COLORREF colour);
    /// Gives back the memory that only smooth passes need; the next one takes it anew. Not during a pass.
    void ReleaseSpareMemory() { m_smoothBitmap.Release(); }
    void BlitFrom(const MemoryBitmap& source);
    /// Gives the target the device's size first.
    void CopyTo(MemoryBitmap& target) const;
    /// Of the finished bitmap; all zero while there is none.
    const BITMAPINFO& GetBitmapInfo() const { return m_bitmap.GetInfo(); }

private:
    const Oversampling& GetOversampling() const { return m_transform.GetOversampling(); }
    void ProvideBitmap(DibSection& bitmap, SIZE size, const char* noMemory, const char* failure);

    HDC m_dc = nullptr;
    HGDIOBJ m_stockBitmap = nullptr;
    DibSection m_bitmap;
    DibSection m_smoothBitmap; ///< Twice as large as the other.
    Oversampling m_pass;       ///< Of the one being drawn.
    bool m_finished = true;
};

} // namespace jqMap
