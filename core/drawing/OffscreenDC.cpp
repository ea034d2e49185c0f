#include "core/drawing/OffscreenDC.h"

#include "platform/Rect.h"
#include "platform/drawing/Drawing.h"

#include <utility>

OffscreenDC::OffscreenDC(HDC reference, const RECT& rect)
    : m_rect(rect), m_dc(CreateCompatibleDC(reference)),
      m_bitmap(CreateCompatibleBitmap(reference ? reference : m_dc, Width(rect), Height(rect))),
      m_oldBitmap(SelectObject(m_dc, m_bitmap)) {
    SetViewportOrgEx(m_dc, -rect.left, -rect.top, nullptr);
}

void OffscreenDC::Release() {
    if (m_oldBitmap)
        SelectObject(m_dc, std::exchange(m_oldBitmap, nullptr));
    if (m_bitmap)
        DeleteObject(std::exchange(m_bitmap, nullptr));
    if (m_dc)
        DeleteDC(std::exchange(m_dc, nullptr));
}
