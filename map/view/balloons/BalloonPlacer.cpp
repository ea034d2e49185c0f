#include "map/view/balloons/BalloonPlacer.h"

#include "map/engine/device/IJQDevice.h"
#include "map/view/ViewGeometry.h"

namespace jqMap {

RECT PixelRectOf(IJQDevice& device) {
    RECT rect;
    return device.GetInfo()->GetPixelRect(rect);
}

void BalloonPlacer::Reserve(const std::vector<RECT>& places, IJQDevice& device, POINT origin) {
    // Those that come in have to fit before they are seen.
    constexpr int kBeyondEdge = 200;
    m_grid.Reset(Grown(PixelRectOf(device), kBeyondEdge), origin);
    for (const RECT& place : places)
        m_grid.Mark(place);
}

void BalloonPlacer::Place(std::vector<PlacedObject*> objects, IJQDevice& device, Movement movement) {
    constexpr SIZE kAnchorSize{2, 2};
    const RECT window = PixelRectOf(device);
    for (const PlacedObject* object : objects)
        m_grid.Mark(RectAround(object->GetAnchor(), kAnchorSize));
    std::ranges::sort(objects, [](auto* a, auto* b) { return PlacedObject::PlacementOrderLess(*a, *b); });
    // Whoever looks for a place must not take that of another.
    for (PlacedObject* object : objects)
        object->SetHidden(!object->TakeKeptPlace(m_grid, window, movement));
    for (PlacedObject* object : objects)
        if (object->IsHidden())
            object->SetHidden(!object->FindPlace(m_grid, window, movement, m_strategy, device));
}

} // namespace jqMap
