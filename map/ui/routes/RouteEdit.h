#pragma once

#include <exception>

class BaseViewThreadContext;
class IRoutePath;
class RouteStopList;

// What both kinds of path do around an edit.

RouteStopList& StopListOf(BaseViewThreadContext& context);

/// A commit stores the path's points and searches, which may replace the path on the map. A preview repaints.
void FinishRouteEdit(BaseViewThreadContext& context, IRoutePath& path, bool commit);

void LogRouteFailure(const std::exception& error);
