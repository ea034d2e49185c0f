#pragma once

#include "map/view/balloons/OccupancyGrid.h"
#include "map/view/balloons/PlacedObject.h"

namespace jqMap {

/// Finds places where balloons cover neither each other, nor any anchor, nor what is reserved.
class BalloonPlacer {
public:
    /// Begins anew. The grid is fixed to `origin`, a pixel that moves with the map: on a grid fixed to the window,
    /// close neighbours would fit at one step of a pan and collide at the next.
    void Reserve(const std::vector<RECT>& places, IJQDevice& device, POINT origin);
    /// Those that find no free place are hidden. The result does not depend on their order.
    void Place(std::vector<PlacedObject*> objects, IJQDevice& device, Movement movement);

private:
    OccupancyGrid m_grid;
    BalloonAnglePlacedStrategy m_strategy;
};

RECT PixelRectOf(IJQDevice& device);

} // namespace jqMap
