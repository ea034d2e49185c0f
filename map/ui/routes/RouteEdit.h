#pragma once

#include "map/ui/RouteStopList.h"

#include <exception>

class IRoutePath;

// What both kinds of path do around an edit, and where the user points for one.

RouteStopList& StopListOf(BaseViewThreadContext& context);

/// What LocationResolver::ResolvePointed finds there.
RouteStopEntry PointedStop(BaseViewThreadContext& context, jqMap::tagGeoPoint point);

/// What the list holds before a path puts its points there, and the point that has just been moved.
class KnownStops {
public:
    KnownStops(const RouteStopList& stops, const RouteStopEntry& moved);

    /// The point keeps the texts, the object and the station that the user chose.
    RouteStopEntry Refine(RouteStopEntry entry) const;

private:
    std::vector<RouteStopEntry> m_entries;
};

/// A commit stores the path's points and searches, which may replace the path on the map. A preview repaints.
void FinishRouteEdit(BaseViewThreadContext& context, IRoutePath& path, bool commit, const RouteStopEntry& moved = {});

void LogRouteFailure(const std::exception& error);
