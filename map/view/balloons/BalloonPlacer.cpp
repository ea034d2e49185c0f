#include "map/view/balloons/BalloonPlacer.h"

#include "map/engine/device/IJQDevice.h"
#include "platform/Rect.h"

namespace jqMap {

RECT PixelRectOf(IJQDevice& device) {
    RECT rect;
    return device.GetInfo()->GetPixelRect(rect);
}

void BalloonPlacer::Place(std::vector<PlacedObject*> objects, IJQDevice& device, POINT origin) {
    constexpr SIZE kAnchorSize{2, 2};
    const RECT screen = PixelRectOf(device);
    m_grid.Reset({Width(screen), Height(screen)}, origin);
    for (const PlacedObject* object : objects)
        m_grid.Mark(RectAround(object->GetAnchor(), kAnchorSize));
    std::ranges::sort(objects, [](auto* a, auto* b) { return PlacedObject::PlacementOrderLess(*a, *b); });
    for (PlacedObject* object : objects)
        object->Place(m_grid, m_strategy, device);
}

} // namespace jqMap
