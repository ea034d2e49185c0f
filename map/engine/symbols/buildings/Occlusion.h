#pragma once

#include "map/engine/geometry/GeoComplex.h"

#include <span>

namespace jqMap {

class IJQMapProject;

/// How far a roof of that height moves to the right (x) and upwards (y); the project may be null.
tagGeoPoint HeightOffset(const IJQMapProject* project, int height);

/// A building, or some of its parts, raised to their heights. It only refers to the parts.
struct Block {
    Block(std::span<const GeoComplex> groundParts, const IJQMapProject* project);

    std::span<const GeoComplex> parts;
    int height = 0; ///< the greatest
    GeoRect box;    ///< around ground and roofs
};

/// Whether a wall of the front block covers ground of the other, which must then be drawn first.
bool Occludes(const Block& front, const Block& other, const IJQMapProject* project);

/// Whether the wall on the side of an outer ring from p to q faces away.
bool IsHiddenWall(tagGeoPoint p, tagGeoPoint q);

} // namespace jqMap
