#pragma once

#include "directory/transport/CustomDataStorage.h"
#include "directory/transport/search/RouteCriteria.h"
#include "directory/transport/search/RoutePointCriteria.h"

class City;

// A search for a route and what it has found, as elements of a report.

namespace Feedback {

/// From the start to the end.
std::vector<RoutePointCriteria> ReadRouteStops(const RouteCriteria& criteria);
/// Plain text: "«A» - «B»".
std::wstring DescribeStops(const std::vector<RoutePointCriteria>& stops);

/// With the via points of a car's route. Throws in a city that does not say where on the earth it lies.
std::wstring MakeSearchCriteriaXml(City& city, const RouteCriteria& criteria,
                                   const std::vector<RoutePointCriteria>& stops, bool withOptimizeType);
/// Empty for null. Throws like MakeSearchCriteriaXml.
std::wstring MakeCarResultXml(City& city, const VeskRouting::DirectionsPtr& route);
/// Empty for no ways.
std::wstring MakeTripResultXml(City& city, const TransportPaths& ways);

} // namespace Feedback
