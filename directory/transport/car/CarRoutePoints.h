#pragma once

#include "api/idl/Directory.h"
#include "platform/objects/ComPtr.h"
#include "routing/car/CarRoutingEngine.h"

class RouteStopList;

// Both drop the points that were there. The stops in between end at the first that the criteria lack.
void SetCarRouteFromCriteria(const ComPtr<VeskCore::ICriteriaSet>& criteria, VeskRouting::CarRoutingEngine& router);
void FillCarRouteStops(const ComPtr<VeskCore::ICriteriaSet>& criteria, RouteStopList& stops);

/// The role is 0 for the start, 1 for a stop in between and 2 for the finish. False for any other, and when the router
/// throws.
bool SetCarRoutePoint(VeskRouting::CarRoutingEngine& router, jqMap::tagGeoPoint position, const std::wstring& title,
                      int stopId, int role);
