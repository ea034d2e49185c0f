#pragma once

#include <memory>

using GdkPixbuf = struct _GdkPixbuf;
using cairo_surface_t = struct _cairo_surface;

namespace Platform {

struct IconPicture;

/// As large as it is in units, with all the pixels that there are.
std::shared_ptr<cairo_surface_t> ToImage(const IconPicture& picture);

/// For those who choose the size themselves; null for null.
std::shared_ptr<GdkPixbuf> ToPixbuf(const IconPicture* picture);

} // namespace Platform
