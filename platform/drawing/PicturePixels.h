#pragma once

#include "platform/drawing/raster/Surface.h"

#include <optional>
#include <span>

// Not for use outside `platform`.

namespace Platform {

/// The picture that CreateIconFromPictureFile shows; one that is larger than `most` is made smaller. The colours are
/// not multiplied by their alpha.
std::optional<Surface> ReadPicturePixels(std::span<const BYTE> file, SIZE most);

} // namespace Platform
