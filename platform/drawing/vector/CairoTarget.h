#pragma once

#include "platform/drawing/context/DeviceContext.h"
#include "platform/system/FreeWith.h"

#include <cairo.h>

namespace Platform {

using Cairo = std::unique_ptr<cairo_t, FreeWith<cairo_destroy>>;
using CairoSurface = std::unique_ptr<cairo_surface_t, FreeWith<cairo_surface_destroy>>;

/// Shares the pixels of an area inside the surface.
CairoSurface WrapPixels(const Surface& surface, const RECT& area);

/// Draws on the context's sheet or pixels, within its clipping. Its units are the surface's pixels.
Cairo CreateCairo(const DeviceContext& context);

void ClipToRegion(cairo_t* cairo, const Region& region);

/// For a picture that is drawn once. Padding keeps its edges from fading when it is smoothed; a printed document
/// has no need of that, and would get a larger copy of the picture each time.
cairo_extend_t EdgeOfPictures(cairo_t* cairo);

} // namespace Platform
