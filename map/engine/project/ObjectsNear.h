#pragma once

#include "map/engine/geometry/GeoPoint.h"

#include <vector>

namespace jqMap {
class IJQMapLayer;
class IJQMapProject;
} // namespace jqMap

struct ObjectNear {
    std::uint32_t objectId;
    /// In map units; 0 inside an area.
    double distance;
};

/// The layer's objects, shown or not, that meet the square of that half side around the point; the nearest first.
std::vector<ObjectNear> FindObjectsNear(jqMap::IJQMapLayer& layer, jqMap::tagGeoPoint point, int radius);

double MetresToMapUnits(const jqMap::IJQMapProject& project, double metres);
