#pragma once

#include "map/engine/geometry/GeoObject.h"
#include "tools/samplecity/model/Shapes.h"

#include <span>

// The model's shapes as the map engine has them.

namespace SampleCity {

jqMap::GeoObject PointShape(Point point, std::int32_t height = 0);
jqMap::GeoObject LineShape(const Line& line);
/// The height is in centimetres.
jqMap::GeoObject AreaShape(std::span<const Polygon> polygons, std::int32_t height = 0);
jqMap::GeoObject LogoShape(Point point, std::int32_t picture);

jqMap::GeoObject WithLabelPoint(jqMap::GeoObject shape, Point point);

} // namespace SampleCity
