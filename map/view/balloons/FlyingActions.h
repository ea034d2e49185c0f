#pragma once

#include "map/engine/geometry/GeoPoint.h"
#include "platform/Types.h"

#include <memory>

namespace jqMap {

class BalloonPlacedObject;
class IJQMapView;

// What a balloon does during a flight. Progress runs from 0 to 1.
namespace Balloon {

/// Where a point is in the window, with the view as it is now.
class IFlyingStrategy {
public:
    virtual ~IFlyingStrategy() = default;

    virtual POINT GetPoint(double progress) const = 0;
};

using FlyingStrategyPtr = std::shared_ptr<const IFlyingStrategy>;

/// A point that moves evenly over the map; (0, 0) while the view has no project.
class GeoLinearFlyingStrategy : public IFlyingStrategy {
public:
    GeoLinearFlyingStrategy(const IJQMapView& view, tagGeoPoint from, tagGeoPoint to)
        : m_view(view), m_from(from), m_to(to) {}

    POINT GetPoint(double progress) const override;

private:
    const IJQMapView& m_view;
    tagGeoPoint m_from;
    tagGeoPoint m_to;
};

class GeoFixedFlyingStrategy final : public GeoLinearFlyingStrategy {
public:
    GeoFixedFlyingStrategy(const IJQMapView& view, tagGeoPoint point) : GeoLinearFlyingStrategy(view, point, point) {}
};

/// Another strategy's point, plus an offset that changes evenly.
class MovingVectorFlyingStrategy : public IFlyingStrategy {
public:
    MovingVectorFlyingStrategy(FlyingStrategyPtr anchor, POINT from, POINT to)
        : m_anchor(std::move(anchor)), m_from(from), m_to(to) {}

    POINT GetPoint(double progress) const override;

private:
    FlyingStrategyPtr m_anchor;
    POINT m_from;
    POINT m_to;
};

class FixedVectorFlyingStrategy final : public MovingVectorFlyingStrategy {
public:
    FixedVectorFlyingStrategy(FlyingStrategyPtr anchor, POINT offset)
        : MovingVectorFlyingStrategy(std::move(anchor), offset, offset) {}
};

class IFlyingAction {
public:
    virtual ~IFlyingAction() = default;

    virtual void Step(double progress) = 0;
};

/// The glide.
class FlyingAnimation : public IFlyingAction {
public:
    FlyingAnimation(std::shared_ptr<BalloonPlacedObject> balloon, FlyingStrategyPtr anchor, FlyingStrategyPtr centre)
        : m_balloon(std::move(balloon)), m_anchor(std::move(anchor)), m_centre(std::move(centre)) {}

    void Step(double progress) override;

private:
    virtual double GetOpacity(double /*progress*/) const { return 1; }

    std::shared_ptr<BalloonPlacedObject> m_balloon;
    FlyingStrategyPtr m_anchor;
    FlyingStrategyPtr m_centre;
};

/// Fades in on the way.
class FlyingBorning final : public FlyingAnimation {
public:
    using FlyingAnimation::FlyingAnimation;

private:
    double GetOpacity(double progress) const override { return progress; }
};

/// Fades out on the way.
class FlyingDeath final : public FlyingAnimation {
public:
    using FlyingAnimation::FlyingAnimation;

private:
    double GetOpacity(double progress) const override { return 1 - progress; }
};

} // namespace Balloon
} // namespace jqMap
