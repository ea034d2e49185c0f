#pragma once

#include "plugins/layers/kml/TKMLDocument.h"

#include <cstdint>

namespace LumoLayer {

// What tells an object from all others in the user's own files, whatever becomes of its name and place.

/// 0 for none.
std::uint64_t UidOf(const TKMLFeature& feature);
std::wstring UidText(std::uint64_t uid);
/// How often it has moved from one part of the layers to the other, which its uid says, too.
unsigned MovesOf(const TKMLFeature& feature);

/// Set in those that UidFor gives, and in no new ones.
constexpr std::uint64_t kGivenLater = 1ULL << 63;

/// That of an object whose file has none for it. It depends on what the object says (see ContentReader) and on what
/// it lies in: so all who read the object, in whatever file, give the same.
std::uint64_t UidFor(std::uint64_t container, std::size_t content);

/// Gives one to each feature that has none, or that of another: a copy, or one of an older version.
void GiveUids(TKMLDocument& document);

} // namespace LumoLayer
