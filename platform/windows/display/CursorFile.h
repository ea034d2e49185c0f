#pragma once

#include "platform/Types.h"

#include <span>

namespace Platform {

/// The first picture of a cursor file, with its hot spot; on a fine screen the last, which counts as just as large.
/// Null when the bytes are not such a file.
HCURSOR CreateCursorFromFile(std::span<const BYTE> bytes);

} // namespace Platform
