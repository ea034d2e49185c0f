#include "map/engine/device/MemoryBitmap.h"

namespace jqMap {

bool MemoryBitmap::Create(HDC reference, int width, int height, Platform::Fineness fineness) {
    if (m_dc && m_size == SIZE{width, height} && m_fineness == fineness)
        return true;
    Release();
    const auto pixels = [&](int units) { return static_cast<LONG>(fineness.ToPixels(units)); };
    if (!m_bitmap.Create({pixels(width), pixels(height)}))
        return false;
    m_size = {width, height};
    m_fineness = fineness;
    Platform::SetFineness(m_bitmap.GetHandle(), fineness);
    m_dc = CreateCompatibleDC(reference);
    if (!m_dc) {
        Release();
        return false;
    }
    m_stockBitmap = SelectObject(m_dc, m_bitmap.GetHandle());
    return true;
}

void MemoryBitmap::Release() {
    if (m_dc) {
        SelectObject(m_dc, m_stockBitmap);
        DeleteDC(m_dc);
    }
    m_dc = nullptr;
    m_size = {};
    m_bitmap.Release();
}

} // namespace jqMap
