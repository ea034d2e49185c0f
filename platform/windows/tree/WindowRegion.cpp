#include "platform/windows/WindowRegion.h"

#include "platform/drawing/Drawing.h"
#include "platform/drawing/Internal.h"
#include "platform/windows/RoundedCorners.h"
#include "platform/windows/display/WindowShape.h"
#include "platform/windows/tree/Window.h"

#include <cmath>

using namespace Platform;

namespace {

/// The rectangle without `cutOf(row)` pixels at both ends of each row, the top one being 0.
template <class CutOf>
Region WithRowsCut(const RECT& rect, CutOf cutOf) {
    Region region;
    for (int row = 0; row < Height(rect); ++row) {
        const RECT line{rect.left + cutOf(row), rect.top + row, rect.right - cutOf(row), rect.top + row + 1};
        if (!IsRectEmpty(&line))
            region.AppendBand({&line, 1});
    }
    return region;
}

} // namespace

std::optional<Region> Platform::ShapeInPixels(const std::optional<Region>& region, DWORD exStyle, SIZE pixels,
                                              Fineness fineness) {
    if (region)
        return region->InPixels(fineness);
    if (!(exStyle & WS_EX_ROUNDED))
        return std::nullopt;
    const double radius = kWindowCornerRadius * fineness.PixelsInUnit();
    return WithRowsCut({0, 0, pixels.cx, pixels.cy}, [&](int row) {
        const double rise = radius - std::min(row, static_cast<int>(pixels.cy) - 1 - row) - 0.5;
        return rise > 0 ? static_cast<int>(std::lround(radius - std::sqrt(radius * radius - rise * rise))) : 0;
    });
}

HRGN CreateRoundRectRgn(int left, int top, int right, int bottom, int cornerWidth, int cornerHeight) {
    const RECT rect{left, top, right - 1, bottom - 1};
    const auto cutOf = [&](int row) {
        const double fromEdge = std::min(row, Height(rect) - 1 - row) + 0.5;
        if (2 * fromEdge >= cornerHeight)
            return 0;
        const double rise = 1 - 2 * fromEdge / cornerHeight;
        return static_cast<int>(std::lround(cornerWidth * (1 - std::sqrt(1 - rise * rise)) / 2));
    };

    const HRGN handle = CreateRectRgn(0, 0, 0, 0);
    if (Region* region = FindRegion(handle))
        *region = WithRowsCut(rect, cutOf);
    return handle;
}

BOOL SetWindowRgn(HWND handle, HRGN region, BOOL) {
    const Region* shape = FindRegion(region);
    if ((region && !shape) || GetAncestor(handle, GA_ROOT) != handle)
        return Fail(ERROR_INVALID_PARAMETER);

    const bool exists = ChangeWindow(handle, [&](Window& window) {
        window.frame.region = shape ? std::optional(*shape) : std::nullopt;
        TellDisplay(window);
    });
    if (exists && region)
        DeleteObject(region);
    return exists;
}
