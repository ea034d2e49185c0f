#pragma once

#include "api/idl/Directory.h"
#include "directory/transport/search/RoutePointCriteria.h"
#include "routing/car/CarRoutingEngine.h"

class RouteStopList;

// Both drop the points that were there. The stops in between end at the first that the criteria lack.
void SetCarRouteFromCriteria(const ComPtr<VeskCore::ICriteriaSet>& criteria, VeskRouting::CarRoutingEngine& router);
void FillCarRouteStops(const ComPtr<VeskCore::ICriteriaSet>& criteria, RouteStopList& stops);

/// False when the router throws.
bool SetCarRoutePoint(VeskRouting::CarRoutingEngine& router, jqMap::tagGeoPoint position, const std::wstring& title,
                      int stopId, RoutePointRole role);
