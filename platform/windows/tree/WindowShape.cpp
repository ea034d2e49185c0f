#include "platform/windows/display/WindowShape.h"

#include "platform/windows/RoundedCorners.h"
#include "platform/windows/tree/Window.h"

#include <cmath>

using namespace Platform;

std::optional<Region> Platform::ShapeInPixels(double cornerRadius, SIZE pixels, Fineness fineness) {
    if (cornerRadius == 0)
        return std::nullopt;
    const double radius = cornerRadius * fineness.PixelsInUnit();
    Region shape;
    for (int row = 0; row < pixels.cy; ++row) {
        const double rise = radius - std::min<int>(row, pixels.cy - 1 - row) - 0.5;
        const int cut = rise > 0 ? static_cast<int>(std::lround(radius - std::sqrt(radius * radius - rise * rise))) : 0;
        const RECT line{cut, row, pixels.cx - cut, row + 1};
        if (!IsRectEmpty(&line))
            shape.AppendBand({&line, 1});
    }
    return shape;
}

void SetCornerRadius(HWND handle, double radius) {
    ChangeWindow(handle, [&](Window& window) {
        window.frame.cornerRadius = radius;
        TellDisplay(window);
    });
}
