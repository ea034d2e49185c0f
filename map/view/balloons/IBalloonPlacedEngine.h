#pragma once

#include "map/engine/geometry/GeoRect.h"

#include <compare>
#include <string>

namespace jqMap {

class IJQDevice;
class IJQDeviceTransformation;

/// The map object that a balloon belongs to.
struct BalloonKey {
    int layerId = 0;
    std::uint32_t objectId = 0;
    auto operator<=>(const BalloonKey&) const = default;
};

/// What a logo layer tells about one of its visible objects.
struct BalloonSourceRecord {
    std::string code; ///< of the logo table
    BalloonKey key;
    int logoIndex = 0;
    tagGeoPoint anchor{};
};

/// Every drawing of a view's map is a pass: BeginPass, an AddBalloon from the logo layers for each visible object,
/// EndPass. A logo table that is missing or damaged raises jqcmp::JqException and changes nothing.
class IBalloonPlacedEngine {
public:
    /// The next pass starts without any balloons.
    virtual void RequestReset() = 0;
    /// The device has the window's own pixels, and lives until EndPass. Answers whether balloons are kept from before.
    virtual bool BeginPass(IJQDevice& device) = 0;
    /// Ignored outside a pass.
    virtual void AddBalloon(const BalloonSourceRecord& record) = 0;
    virtual void EndPass() = 0;
    /// The rectangle widened on every side by the largest logo: objects in there may reach into it with their balloons.
    virtual GeoRect InflateObjectRect(const std::string& code, const IJQDeviceTransformation& transform,
                                      const GeoRect& rect) = 0;

protected:
    ~IBalloonPlacedEngine() = default;
};

/// Moves the balloons along with a flight of the view.
class IFlyingBalloonEngine {
public:
    /// While the view still shows the start. Ignored during another flight.
    virtual void StartFlight(const GeoRect& target) = 0;
    /// From 0 to 1. Takes effect when the view has moved and updates its graphics.
    virtual void SetFlightStep(double progress) = 0;
    /// The balloons are back with the next pass.
    virtual void EndFlight() = 0;

protected:
    ~IFlyingBalloonEngine() = default;
};

} // namespace jqMap
