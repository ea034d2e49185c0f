#pragma once

#include "platform/drawing/raster/Region.h"
#include "platform/drawing/raster/Surface.h"

#include <functional>
#include <mutex>

namespace Platform {

/// The finished pixels of a top-level window: written by the window's thread, read by whoever shows them.
class FrontBuffer {
public:
    /// Copies the area, or everything when the size has changed. Returns bounds of what now looks different. Both are
    /// in units.
    RECT Take(const Surface& source, const Region& area);

    void Read(const std::function<void(const Surface&)>& reader) const;

private:
    mutable std::mutex m_mutex;
    Surface m_pixels{0, 0};
};

} // namespace Platform
