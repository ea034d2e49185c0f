#pragma once

#include "map/view/balloons/OccupancyGrid.h"
#include "map/view/balloons/PlacedObject.h"

namespace jqMap {

/// Finds places where balloons cover neither each other nor any anchor.
class BalloonPlacer {
public:
    /// One that finds no place clear of the reserved ones is hidden. The result does not depend on their order. The
    /// grid is fixed to `origin`, a pixel that moves with the map: on a grid fixed to the window, close neighbours
    /// would fit at one step of a pan and collide at the next.
    void Place(std::vector<PlacedObject*> objects, IJQDevice& device, POINT origin, const std::vector<RECT>& reserved);

private:
    OccupancyGrid m_grid;
    BalloonAnglePlacedStrategy m_strategy;
};

RECT PixelRectOf(IJQDevice& device);

} // namespace jqMap
