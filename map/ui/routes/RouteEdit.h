#pragma once

#include "map/ui/RouteStopList.h"

#include <exception>

// What both kinds of path need to store their points.

/// What the list holds before a path puts its points there, and the point that has just been moved.
class KnownStops {
public:
    KnownStops(const RouteStopList& stops, const RouteStopEntry& moved);

    /// The point keeps the texts, the object and the station that the user chose.
    RouteStopEntry Refine(RouteStopEntry entry) const;

private:
    std::vector<RouteStopEntry> m_entries;
};

void LogRouteFailure(const std::exception& error);
