#pragma once

#include "platform/objects/ComPtr.h"

#include <string>

class City;
class RouteSearchState;

namespace VeskCore {
struct ICallout;
struct IFeature;
} // namespace VeskCore

/// The item of an action list with the links "from here" and "to here"; empty in a city without routes.
std::wstring MakeRouteActionItem(City& city);

/// Makes the anchor of the callout that was clicked, if there is one, an end of the route, and searches. False for
/// another action.
bool RunRouteAction(RouteSearchState& search, const ComPtr<VeskCore::ICallout>& clicked, VeskCore::IFeature* feature,
                    std::wstring_view action);
