#include "map/view/CachedMap.h"

namespace jqMap {

void CachedMap::BeginDrawing(JQMapDevice& device) {
    if (std::exchange(m_worth, Worth::Current) == Worth::Changed)
        device.ForgetGround();
}

void CachedMap::Take(const JQMapDevice& device) {
    device.CopyTo(m_picture);
    if (m_worth == Worth::Current)
        m_worth = Worth::Untouched;
}

void CachedMap::PutInto(const JQMapDevice& device, const RECT& area) {
    if (m_worth == Worth::Untouched)
        m_worth = Worth::Current;
    else
        BitBlt(device.GetDC(), area.left, area.top, Width(area), Height(area), GetDC(), area.left, area.top, SRCCOPY);
}

void CachedMap::Release() {
    m_picture.Release();
    m_worth = Worth::Changed;
}

} // namespace jqMap
