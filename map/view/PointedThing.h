#pragma once

#include "map/engine/geometry/GeoPoint.h"
#include "map/engine/project/Identify.h"

#include <optional>

namespace jqMap {

/// What is drawn on top at a place of the map.
struct PointedThing {
    /// Of a mark its building, of a logo that itself; nothing for what stands for no object.
    std::optional<FoundObject> object;
    /// That has drawn it; null for a graphic.
    IJQMapLayer* layer = nullptr;
};

} // namespace jqMap
