#pragma once

#include "platform/drawing/raster/Geometry.h"
#include "platform/drawing/raster/Region.h"
#include "platform/drawing/raster/Surface.h"

#include <functional>

namespace Platform {

/// A negative width or height runs left or up from the corner, which is part of the area in either case.
struct Area {
    Point corner;
    int width;
    int height;
};

inline Area AreaOf(const Surface& surface) {
    return {{0, 0}, surface.Width(), surface.Height()};
}

/// The same pixels.
RECT RectOf(const Area& area);

/// From units to pixels.
Area Scaled(const Area& units, Fineness fineness);

/// Changes one span of the target, given the source pixels that land on it. Both point to the span's left end.
using RowOperation = std::function<void(Pixel* target, const Pixel* source, const Span& span)>;

void CopyRow(Pixel* target, const Pixel* source, const Span& span);

/// Lays pixels over the target whose colours are not multiplied by their alpha.
void LayRowOver(Pixel* target, const Pixel* source, const Span& span);

/// The same picture with so many pixels to the unit.
Surface Refined(const Surface& picture, Fineness fineness);

/// Brings an area of one surface onto an area of another, or of the same, stretching it as needed.
struct Transfer {
    const Surface& source;
    Area from;
    Area to;
    bool averages = false; ///< Whether pixels that shrink into one are averaged.
    bool keeps = false;    ///< Whether pixels are copied one by one; the last ones are repeated where they are too few.

    /// The clip region must lie inside the target.
    void Run(Surface& target, const Region& clip, const RowOperation& operation) const;
};

} // namespace Platform
