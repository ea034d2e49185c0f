#pragma once

#include "map/engine/geometry/GeoObject.h"

#include <string>

namespace Testing {

/// All that a block stores of a shape, as dump_container.py prints it: "layer: 2+(x,y)(x,y)...bag ... bag".
std::string ShapeText(const jqMap::GeoObject* shape);

} // namespace Testing
