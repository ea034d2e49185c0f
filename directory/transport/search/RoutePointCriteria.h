#pragma once

#include "api/idl/Criteria.h"
#include "map/engine/geometry/GeoPoint.h"
#include "platform/objects/ComPtr.h"

#include <cstdint>
#include <optional>
#include <string>

struct RouteStopEntry;

enum class RoutePointRole { Start, Middle, End };

/// A point of a route as the criteria of a search give it. What they lack is empty or 0.
struct RoutePointCriteria {
    std::optional<jqMap::tagGeoPoint> position;
    std::wstring name;
    std::wstring title;
    std::uint32_t station = 0;
    ComPtr<IUnknown> feature;
    std::uint32_t stopId = 0;
};

/// Counts the point's criteria as used. Only a middle point has an index. Throws when a criterion has the wrong type.
RoutePointCriteria ReadRoutePoint(const ComPtr<VeskCore::IDirectoryCriteriaHelper>& criteria, RoutePointRole role,
                                  int index = -1);

/// The point must have its position.
RouteStopEntry MakeRouteStopEntry(const RoutePointCriteria& point);
