#include "map/view/balloons/PlacedObject.h"

#include "map/engine/device/IJQDevice.h"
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

bool PlacedObject::Covers(const RECT& rect) const {
    const RECT box = GetRectAt(GetOffset());
    RECT common;
    return IntersectRect(&common, &box, &rect);
}

bool PlacedObject::IsOnScreen(const RECT& screen) const {
    if (m_position.level == 0)
        return true;
    const RECT extent = Including(GetRectAt(GetOffset()), m_anchor);
    return extent.right >= screen.left && extent.bottom >= screen.top && screen.right >= extent.left &&
           screen.bottom >= extent.top;
}

void PlacedObject::Place(OccupancyGrid& grid, IPlacedStrategy& strategy, IJQDevice& device) {
    if (!m_keepOffset || grid.Collides(GetRectAt(GetOffset()))) {
        if (const auto free = FindFreePosition(grid, strategy, device))
            Keep(*free);
        else if (!m_keepOffset)
            m_position = DefaultPosition(device);
    }
    grid.Mark(GetRectAt(GetOffset()));
}

std::optional<BalloonPosition> PlacedObject::FindFreePosition(const OccupancyGrid& grid, IPlacedStrategy& strategy,
                                                              IJQDevice& device) const {
    strategy.Start(device, m_size);
    while (const auto candidate = strategy.NextPosition())
        if (!grid.Collides(GetRectAt(candidate->offset)))
            return candidate;
    return std::nullopt;
}

BalloonPosition PlacedObject::DefaultPosition(IJQDevice& device) const {
    constexpr int kAcross = 50, kDown = 100; // tenths of a millimetre
    const IJQDeviceGraphLibScale& scale = *device.GetGraphLibScale();
    return {{scale.ToDevicePixels(kAcross) + m_size.cx / 2, scale.ToDevicePixels(kDown) + m_size.cy / 2},
            kLevelKeptInPan};
}

void PlacedObject::Keep(BalloonPosition position) {
    m_position = position;
    m_keepOffset = true;
}

void PlacedObject::ForgetPosition() {
    m_position = {};
    m_keepOffset = false;
}

bool PlacedObject::PlacementOrderLess(const PlacedObject& a, const PlacedObject& b) {
    const auto rank = [](const PlacedObject& object) {
        return std::tuple(object.m_keepOffset ? -object.m_position.level : 0, object.m_key);
    };
    return rank(a) < rank(b);
}

bool PlacedObject::DrawOrderLess(const PlacedObject& a, const PlacedObject& b) {
    const auto rank = [](const PlacedObject& object) {
        return std::tuple(-int(PointLength({object.GetOffset().x, object.GetOffset().y})), object.m_key);
    };
    return rank(a) < rank(b);
}

} // namespace jqMap
