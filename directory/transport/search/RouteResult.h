#pragma once

/// How a search between points has ended.
enum class RouteResult { Found, NotFound, WalkIsBetter };
