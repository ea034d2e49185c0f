#include "map/view/balloons/PlacedObject.h"

#include "map/view/ViewGeometry.h"
#include "map/view/balloons/OccupancyGrid.h"
#include "platform/Rect.h"

#include <tuple>

namespace jqMap {

RECT RectAround(POINT centre, SIZE size) {
    const POINT corner{centre.x - size.cx / 2, centre.y - size.cy / 2};
    return {corner.x, corner.y, corner.x + size.cx, corner.y + size.cy};
}

RECT Including(const RECT& rect, POINT point) {
    return {std::min(rect.left, point.x), std::min(rect.top, point.y), std::max(rect.right, point.x),
            std::max(rect.bottom, point.y)};
}

RECT PlacedObject::GetRectAt(POINT offset) const {
    return RectAround({m_anchor.x + offset.x, m_anchor.y + offset.y}, m_size);
}

bool PlacedObject::IsOnScreen(const RECT& screen) const {
    const RECT extent = Including(GetRectAt(GetOffset()), m_anchor);
    return extent.right >= screen.left && extent.bottom >= screen.top && screen.right >= extent.left &&
           screen.bottom >= extent.top;
}

bool PlacedObject::TakeKeptPlace(OccupancyGrid& grid, const RECT& window, Movement movement) {
    const bool stays =
        movement != Movement::Jump || (m_position.level <= kLevelKeptInJump && PtInRect(&window, GetCentre()));
    const RECT box = GetRectAt(GetOffset());
    if (m_position.level == 0 || !stays || grid.Collides(box))
        return false;
    grid.Mark(box);
    return true;
}

bool PlacedObject::FindPlace(OccupancyGrid& grid, const RECT& window, Movement movement, IPlacedStrategy& strategy,
                             IJQDevice& device) {
    const bool comesIn = movement == Movement::Pan && !PtInRect(&window, GetCentre());
    strategy.Start(device, m_size);
    while (const auto candidate = strategy.NextPosition()) {
        const RECT box = GetRectAt(candidate->offset);
        if (!(comesIn || PtInRect(&window, CentreOf(box))) || grid.Collides(box))
            continue;
        m_position = *candidate;
        grid.Mark(box);
        return true;
    }
    return false;
}

bool PlacedObject::PlacementOrderLess(const PlacedObject& a, const PlacedObject& b) {
    const auto rank = [](const PlacedObject& object) { return std::tuple(-object.m_position.level, object.m_key); };
    return rank(a) < rank(b);
}

bool PlacedObject::DrawOrderLess(const PlacedObject& a, const PlacedObject& b) {
    const auto rank = [](const PlacedObject& object) {
        return std::tuple(-int(PointLength({object.GetOffset().x, object.GetOffset().y})), object.m_key);
    };
    return rank(a) < rank(b);
}

} // namespace jqMap
