#pragma once

#include "platform/drawing/raster/Surface.h"

#include <optional>
#include <span>

// Not for use outside `platform`.

namespace Platform {

/// What CreateIconFromPictureFile shows; the colours are not multiplied by their alpha.
std::optional<Surface> ReadPicturePixels(std::span<const BYTE> file, SIZE most);

} // namespace Platform
