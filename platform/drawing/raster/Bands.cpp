#include "platform/drawing/raster/Bands.h"

#include "platform/Rect.h"
#include "platform/sync/SharedWork.h"

namespace Platform {

void ForEachBand(const RECT& area, const std::function<void(const RECT& band)>& work) {
    constexpr int kPixelsInBand = 1 << 17;
    constexpr std::int64_t kLeastShared = 1 << 20; // For less, waking the other cores takes as long as they save.
    if (std::int64_t{Width(area)} * Height(area) < kLeastShared)
        return work(area);
    const int rows = std::max(kPixelsInBand / Width(area), 1);
    ShareWork((Height(area) + rows - 1) / rows, [&](int band) {
        const int top = area.top + band * rows;
        work({area.left, top, area.right, std::min<int>(top + rows, area.bottom)});
    });
}

} // namespace Platform
