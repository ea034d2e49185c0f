#pragma once

#include "plugins/layers/kml/TKMLDocument.h"

#include <cstdint>

namespace LumoLayer {

// What tells an object from all others in the user's own files, whatever becomes of its name and place.

/// 0 for none.
std::uint64_t UidOf(const TKMLFeature& feature);
std::wstring UidText(std::uint64_t uid);

/// Gives one to each feature that has none, or that of another: a copy, or one of an older version. All who read the
/// same file give the same.
void GiveUids(TKMLContainer& container);

} // namespace LumoLayer
