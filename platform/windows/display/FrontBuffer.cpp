#include "platform/windows/display/FrontBuffer.h"

#include "platform/Rect.h"
#include "platform/drawing/raster/Letters.h"

#include <cstring>

namespace Platform {

RECT FrontBuffer::Take(const Surface& source, const Region& area) {
    const std::lock_guard lock(m_mutex);
    if (source.Bounds() != m_pixels.Bounds() || source.fineness != m_pixels.fineness) {
        m_pixels = source.Copy(source.Bounds());
        return UnitsAround(source.Bounds(), source.fineness);
    }
    Region inside = area.InPixels(source.fineness);
    inside.Intersect(source.Bounds());
    RECT changed{};
    for (const RECT& rect : inside.Rects()) {
        const std::size_t bytes = Width(rect) * sizeof(Pixel);
        for (int y = rect.top; y < rect.bottom; ++y) {
            if (std::memcmp(m_pixels.Row(y) + rect.left, source.Row(y) + rect.left, bytes) == 0)
                continue;
            std::memcpy(m_pixels.Row(y) + rect.left, source.Row(y) + rect.left, bytes);
            const RECT row{rect.left, y, rect.right, y + 1};
            UnionRect(&changed, &changed, &row);
        }
    }
    Letters::Carry({source, AreaOf(source), AreaOf(source)}, m_pixels, inside);
    return UnitsAround(changed, source.fineness);
}

void FrontBuffer::Read(const std::function<void(const Surface&)>& reader) const {
    const std::lock_guard lock(m_mutex);
    reader(m_pixels);
}

} // namespace Platform
