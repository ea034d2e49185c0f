#include "map/engine/device/JQMapDevice.h"

#include "platform/drawing/BatchShapes.h"
#include "platform/system/Errors.h"

#include <stdexcept>

namespace jqMap {

JQMapDevice::JQMapDevice(HDC reference, const IJQMapProject* project, const RECT& rect)
    : JQMapDevice(reference, MapSpace::Of(*project), rect) {}

JQMapDevice::JQMapDevice(HDC reference, const MapSpace& space, const RECT& rect) : JQTransformationDevice(space, rect) {
    SetPixelsPerMillimetre(GetPixelsPerMillimetre(reference));
    if (!reference)
        return;
    m_dc = CreateCompatibleDC(nullptr);
    m_stockBitmap = GetCurrentObject(m_dc, OBJ_BITMAP);
}

JQMapDevice::~JQMapDevice() {
    if (!m_dc)
        return;
    SelectObject(m_dc, m_stockBitmap);
    DeleteDC(m_dc);
}

void* JQMapDevice::GetBits() const {
    BatchShapes(m_dc, m_drawsDoubleSize);
    return (m_drawsDoubleSize ? m_antialiasBitmap : m_bitmap).GetBits();
}

void JQMapDevice::SetDeviceRect(const RECT& rect) {
    const bool antialiased = m_transform.IsAntialiased();
    SetAntialiasing(false);
    JQTransformationDevice::SetDeviceRect(rect);
    SetAntialiasing(antialiased);
}

double JQMapDevice::GetSymbolScaleFactor(const SymbolScale& scale) const {
    SymbolScale shown = scale;
    if (shown.scale == 0 && shown.reference != 0)
        shown.scale = m_transform.GetScale();
    return JQTransformationDevice::GetSymbolScaleFactor(shown) * Oversampling();
}

void JQMapDevice::UpdateDpiFactor() {
    JQTransformationDevice::UpdateDpiFactor();
    m_dpiFactor *= Oversampling();
}

void JQMapDevice::ScalePoints(POINT* points, std::size_t count, const SymbolScale* scale) const {
    JQTransformationDevice::ScalePoints(points, count, scale);
    if (m_dc && GetMapMode(m_dc) == MM_TEXT)
        for (POINT& point : std::span(points, count))
            point.y = -point.y;
}

int JQMapDevice::ToDevicePixels(int tenths) const {
    return JQTransformationDevice::ToDevicePixels(tenths) * Oversampling();
}

int JQMapDevice::FromDevicePixels(int pixels) const {
    return JQTransformationDevice::FromDevicePixels(pixels) / Oversampling();
}

void JQMapDevice::SetAntialiasing(bool on) {
    if (m_transform.IsAntialiased() == on)
        return;
    m_transform.SetAntialias(on);
    m_dpiFactor = 0;
    RECT rect;
    JQInfoDevice::SetDeviceRect(m_transform.GetDeviceRect(rect));
}

void JQMapDevice::ProvideBitmap(DibSection& bitmap, SIZE size, const char* noMemory, const char* failure) {
    if (bitmap.GetSize() != size && !bitmap.Create(size))
        throw std::runtime_error(GetLastError() == ERROR_NOT_ENOUGH_MEMORY ? noMemory : failure);
}

void JQMapDevice::Clear(const GeoRect* area, COLORREF colour) {
    if (!m_dc)
        return;
    GeoRect clip;
    m_transform.PrepareClip(clip, area);
    BatchShapes(m_dc, false);
    SelectObject(m_dc, m_stockBitmap);
    m_drawsDoubleSize = false;
    m_finished = false;
    RECT rect;
    if (IsRectEmpty(&m_transform.GetDeviceRect(rect)))
        return m_bitmap.Release();

    ProvideBitmap(m_bitmap, {rect.right / Oversampling(), rect.bottom / Oversampling()},
                  "Insufficient memory for map bitmap", "Failed map bitmap creation");
    if (m_transform.IsAntialiased())
        ProvideBitmap(m_antialiasBitmap, {rect.right, rect.bottom}, "Insufficient memory for map antialiasing bitmap",
                      "Failed map antialiasing bitmap creation");
    m_drawsDoubleSize = m_transform.IsAntialiased();
    DibSection& canvas = m_drawsDoubleSize ? m_antialiasBitmap : m_bitmap;
    canvas.Fill(colour);
    SelectObject(m_dc, canvas.GetHandle());
    BatchShapes(m_dc, m_drawsDoubleSize);
}

void JQMapDevice::EndDraw() {
    if (std::exchange(m_finished, true))
        return;
    if (std::exchange(m_drawsDoubleSize, false)) {
        BatchShapes(m_dc, false);
        m_bitmap.ReduceFrom(m_antialiasBitmap);
        SelectObject(m_dc, m_bitmap.GetHandle());
    }
    SetAntialiasing(false);
}

void JQMapDevice::BlitFrom(const MemoryBitmap& source) {
    BitBlt(m_dc, 0, 0, source.GetWidth(), source.GetHeight(), source.GetDC(), 0, 0, SRCCOPY);
}

void JQMapDevice::CopyTo(MemoryBitmap& target) const {
    RECT rect;
    GetPixelRect(rect);
    if (target.Create(m_dc, rect.right, rect.bottom))
        BitBlt(target.GetDC(), 0, 0, rect.right, rect.bottom, m_dc, 0, 0, SRCCOPY);
}

} // namespace jqMap
