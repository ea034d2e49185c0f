#pragma once

#include "platform/objects/ComPtr.h"
#include "routing/car/directions/IDrivingDirection.h"
#include "routing/transport/RoutePath.h"

#include <memory>
#include <vector>

using TransportPaths = std::vector<std::shared_ptr<const CityTransport::Routing::RoutePath>>;

namespace Private {

/// What one search of the transport page has found. The history keeps it with the cards, so that going back shows the
/// route again without a calculation.
struct IDirTransportCustomDataStorage : IUnknown {
    static constexpr IID kIid{0xFEADCEA2, 0xA8C8, 0x4B51, {0x87, 0x56, 0xF0, 0x8D, 0xCE, 0xE1, 0x7C, 0x72}};

    /// Null unless the search was by car.
    virtual VeskRouting::DirectionsPtr GetCarRoute() = 0;
    virtual void SetCarRoute(VeskRouting::DirectionsPtr route) = 0;
    /// In the order of their cards.
    virtual const TransportPaths& GetTransportPaths() = 0;
    virtual void SetTransportPaths(TransportPaths paths) = 0;
};

} // namespace Private

using RouteStorage = ComPtr<Private::IDirTransportCustomDataStorage>;

RouteStorage CreateCustomDataStorage();
