#include "map/engine/device/MemoryBitmap.h"

namespace jqMap {

bool MemoryBitmap::Create(HDC reference, int width, int height) {
    if (m_dc && m_bitmap.GetSize() == SIZE{width, height})
        return true;
    Release();
    if (!m_bitmap.Create({width, height}))
        return false;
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
    m_bitmap.Release();
}

} // namespace jqMap
