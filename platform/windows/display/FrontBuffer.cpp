#include "platform/windows/display/FrontBuffer.h"

#include "platform/Rect.h"
#include "platform/drawing/raster/Bands.h"
#include "platform/drawing/raster/Letters.h"

#include <cstring>

namespace Platform {
namespace {

/// Returns bounds of the pixels that were not the same.
RECT CopyRows(const Surface& source, Surface& target, const RECT& rows) {
    const std::size_t bytes = Width(rows) * sizeof(Pixel);
    RECT changed{};
    for (int y = rows.top; y < rows.bottom; ++y) {
        if (std::memcmp(target.Row(y) + rows.left, source.Row(y) + rows.left, bytes) == 0)
            continue;
        std::memcpy(target.Row(y) + rows.left, source.Row(y) + rows.left, bytes);
        const RECT row{rows.left, y, rows.right, y + 1};
        UnionRect(&changed, &changed, &row);
    }
    return changed;
}

} // namespace

RECT FrontBuffer::Take(const Surface& source, const Region& area) {
    const std::lock_guard lock(m_mutex);
    if (source.Bounds() != m_pixels.Bounds() || source.fineness != m_pixels.fineness) {
        m_pixels = source.Copy(source.Bounds());
        return UnitsAround(source.Bounds(), source.fineness);
    }
    Region inside = area.InPixels(source.fineness);
    inside.Intersect(source.Bounds());
    RECT changed{};
    std::mutex changing;
    for (const RECT& rect : inside.Rects()) {
        ForEachBand(rect, [&](const RECT& band) {
            const RECT part = CopyRows(source, m_pixels, band);
            const std::lock_guard one(changing);
            UnionRect(&changed, &changed, &part);
        });
    }
    Letters::Carry({source, AreaOf(source), AreaOf(source)}, m_pixels, inside);
    return UnitsAround(changed, source.fineness);
}

void FrontBuffer::Read(const std::function<void(const Surface&)>& reader) const {
    const std::lock_guard lock(m_mutex);
    reader(m_pixels);
}

} // namespace Platform
