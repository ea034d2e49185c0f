#pragma once

#include "map/engine/geometry/GeoPoint.h"

#include <cstdint>
#include <optional>

/// A building on the map, with the point of one of its addresses if the directory has that.
struct BuildingPlace {
    std::uint32_t objectId;
    std::optional<jqMap::tagGeoPoint> point;
};
