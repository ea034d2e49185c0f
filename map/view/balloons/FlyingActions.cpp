#include "map/view/balloons/FlyingActions.h"

#include "map/view/ViewGeometry.h"
#include "map/view/balloons/BalloonPlacedObject.h"

namespace jqMap::Balloon {
namespace {

template <class Point>
Point Between(Point from, Point to, double progress) {
    return {ToCoordinate(std::lerp(from.x, to.x, progress)), ToCoordinate(std::lerp(from.y, to.y, progress))};
}

} // namespace

POINT GeoLinearFlyingStrategy::GetPoint(double progress) const {
    const IJQDeviceTransformation* transform = TransformOf(m_view);
    return transform ? MapToDevice(*transform, Between(m_from, m_to, progress)) : POINT{};
}

POINT MovingVectorFlyingStrategy::GetPoint(double progress) const {
    const POINT anchor = m_anchor->GetPoint(progress), offset = Between(m_from, m_to, progress);
    return {anchor.x + offset.x, anchor.y + offset.y};
}

void FlyingAnimation::Step(double progress) {
    const POINT anchor = m_anchor->GetPoint(progress), centre = m_centre->GetPoint(progress);
    m_balloon->SetScreenAnchor(anchor);
    m_balloon->SetOffset({centre.x - anchor.x, centre.y - anchor.y});
    m_balloon->SetAlpha(std::lround(std::clamp(GetOpacity(progress), 0.0, 1.0) * BalloonPlacedObject::kOpaque));
}

} // namespace jqMap::Balloon
