#pragma once

#include "routing/car/route/IRouteItem.h"

#include <memory>

namespace VeskRouting {

/// What the solver finds: stops, via points, U-turns and segments in the order of the trip.
class IRoute {
public:
    virtual ~IRoute() = default;

    virtual int GetCount() const = 0;
    /// Throws std::out_of_range for an index that is not below the count.
    virtual const RouteItemPtr& GetItem(int index) const = 0;
    virtual void AddItem(RouteItemPtr item) = 0;
    virtual std::uint32_t GetTotal(Metric metric) const = 0;
};

using RoutePtr = std::shared_ptr<IRoute>;

RoutePtr CreateRoute();

} // namespace VeskRouting
