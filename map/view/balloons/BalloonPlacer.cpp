#include "map/view/balloons/BalloonPlacer.h"

#include "map/engine/device/IJQDevice.h"
#include "platform/Rect.h"

namespace jqMap {

RECT PixelRectOf(IJQDevice& device) {
    RECT rect;
    return device.GetInfo()->GetPixelRect(rect);
}

void BalloonPlacer::Place(std::vector<PlacedObject*> objects, IJQDevice& device, POINT origin,
                          const std::vector<RECT>& reserved) {
    constexpr SIZE kAnchorSize{2, 2};
    const RECT screen = PixelRectOf(device);
    m_grid.Reset({Width(screen), Height(screen)}, origin);
    for (const RECT& place : reserved)
        m_grid.Mark(place);
    for (const PlacedObject* object : objects)
        m_grid.Mark(RectAround(object->GetAnchor(), kAnchorSize));
    std::ranges::sort(objects, [](auto* a, auto* b) { return PlacedObject::PlacementOrderLess(*a, *b); });
    for (PlacedObject* object : objects) {
        object->Place(m_grid, m_strategy, device);
        if (std::ranges::any_of(reserved, [&](const RECT& place) { return object->Covers(place); }))
            object->SetHidden(true);
    }
}

} // namespace jqMap
