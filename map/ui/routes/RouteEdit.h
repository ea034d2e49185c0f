#pragma once

#include "map/ui/RouteStopList.h"

#include <exception>

class IRoutePath;

// What both kinds of path do around an edit.

RouteStopList& StopListOf(BaseViewThreadContext& context);

/// What the list holds before a path puts its points there.
class KnownStops {
public:
    explicit KnownStops(const RouteStopList& stops);

    /// A point that has not moved keeps the texts, the object and the station that the user chose.
    RouteStopEntry Refine(RouteStopEntry entry) const;

private:
    std::vector<RouteStopEntry> m_entries;
};

/// A commit stores the path's points and searches, which may replace the path on the map. A preview repaints.
void FinishRouteEdit(BaseViewThreadContext& context, IRoutePath& path, bool commit);

void LogRouteFailure(const std::exception& error);
