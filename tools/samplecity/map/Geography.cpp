#include "tools/samplecity/map/Geography.h"

#include "map/engine/geometry/ProjectionParameters.h"

#include <numbers>

namespace SampleCity {

GeoPlace PlaceOnEarth(Point point) {
    static const jqMap::ProjectionParameters kZone(kProjection);
    constexpr double kDegree = std::numbers::pi / 180;
    const double easting = kEasting + double(point.x) / kScale, northing = kNorthing - double(point.y) / kScale;
    return {kZone.UtmToLongitude(easting, northing) / kDegree, kZone.UtmToLatitude(easting, northing) / kDegree};
}

} // namespace SampleCity
