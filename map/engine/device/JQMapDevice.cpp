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
    BatchShapes(m_dc, !m_pass.IsNone());
    return (m_pass.smooth ? m_smoothBitmap : m_bitmap).GetBits();
}

void JQMapDevice::SetDeviceRect(const RECT& rect) {
    const Oversampling oversampling = GetOversampling();
    SetOversampling({});
    JQTransformationDevice::SetDeviceRect(rect);
    SetOversampling(oversampling);
}

double JQMapDevice::GetSymbolScaleFactor(const SymbolScale& scale) const {
    SymbolScale shown = scale;
    if (shown.scale == 0 && shown.reference != 0)
        shown.scale = m_transform.GetScale();
    return JQTransformationDevice::GetSymbolScaleFactor(shown) * GetOversampling().Times();
}

void JQMapDevice::ScalePointByDpi(POINT& result, const POINT& point) {
    JQTransformationDevice::ScalePointByDpi(result, point);
    const double times = GetOversampling().Times();
    result = {ToCoordinate(result.x * times), ToCoordinate(result.y * times)};
}

void JQMapDevice::ScalePoints(POINT* points, std::size_t count, const SymbolScale* scale) const {
    JQTransformationDevice::ScalePoints(points, count, scale);
    if (m_dc && GetMapMode(m_dc) == MM_TEXT)
        for (POINT& point : std::span(points, count))
            point.y = -point.y;
}

int JQMapDevice::ToDevicePixels(int tenths) const {
    return static_cast<int>(JQTransformationDevice::ToDevicePixels(tenths) * GetOversampling().Times());
}

int JQMapDevice::FromDevicePixels(int pixels) const {
    return static_cast<int>(JQTransformationDevice::FromDevicePixels(pixels) / GetOversampling().Times());
}

void JQMapDevice::SetOversampling(const Oversampling& oversampling) {
    if (GetOversampling() == oversampling)
        return;
    m_transform.SetOversampling(oversampling);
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
    m_pass = {};
    m_finished = false;
    RECT rect;
    if (IsRectEmpty(&m_transform.GetDeviceRect(rect)))
        return m_bitmap.Release();

    const int reduction = GetOversampling().smooth ? 2 : 1;
    ProvideBitmap(m_bitmap, {rect.right / reduction, rect.bottom / reduction}, "Insufficient memory for map bitmap",
                  "Failed map bitmap creation");
    if (GetOversampling().smooth)
        ProvideBitmap(m_smoothBitmap, {rect.right, rect.bottom}, "Insufficient memory for map antialiasing bitmap",
                      "Failed map antialiasing bitmap creation");
    m_pass = GetOversampling();
    DibSection& canvas = m_pass.smooth ? m_smoothBitmap : m_bitmap;
    canvas.Fill(colour);
    // While the map is drawn, coordinates are the bitmap's pixels.
    Platform::SetFineness(canvas.GetHandle(), {});
    Platform::SetFinenessOfStrokes(m_dc, m_pass.fineness);
    SelectObject(m_dc, canvas.GetHandle());
    BatchShapes(m_dc, !m_pass.IsNone());
}

void JQMapDevice::EndDraw() {
    if (std::exchange(m_finished, true))
        return;
    if (const Oversampling pass = std::exchange(m_pass, {}); !pass.IsNone()) {
        BatchShapes(m_dc, false);
        if (pass.smooth)
            m_bitmap.ReduceFrom(m_smoothBitmap);
        Platform::SetFineness(m_bitmap.GetHandle(), pass.fineness);
        Platform::SetFinenessOfStrokes(m_dc, {});
        SelectObject(m_dc, m_bitmap.GetHandle());
    }
    SetOversampling({});
}

void JQMapDevice::BlitFrom(const MemoryBitmap& source) {
    BitBlt(m_dc, 0, 0, source.GetWidth(), source.GetHeight(), source.GetDC(), 0, 0, SRCCOPY);
}

void JQMapDevice::CopyTo(MemoryBitmap& target) const {
    RECT rect;
    GetPixelRect(rect);
    if (target.Create(m_dc, rect.right, rect.bottom, Platform::FinenessOf(m_dc)))
        BitBlt(target.GetDC(), 0, 0, rect.right, rect.bottom, m_dc, 0, 0, SRCCOPY);
}

} // namespace jqMap
