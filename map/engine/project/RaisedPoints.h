#pragma once

#include "map/engine/geometry/GeoObject.h"

#include <optional>

// A point that has a height stands on a roof, as the marker over it does, while the buildings are raised.

namespace jqMap {

class IJQDevice;
class IJQMapProject;

bool AreBuildingsRaised(const IJQMapProject& project, IJQDevice& device);

/// An object of points at the place where it is seen; none when that is its own.
std::optional<GeoObject> OnItsRoof(const GeoObject& object, const IJQMapProject& project, IJQDevice& device);

} // namespace jqMap
