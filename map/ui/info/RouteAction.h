#pragma once

#include <string>

class City;
class BaseViewThreadContext;

namespace VeskCore {
struct IFeature;
}

/// The item of an action list with the links "from here" and "to here"; empty in a city without routes.
std::wstring MakeRouteActionItem(City& city);

/// Makes the anchor of the callout that was clicked an end of the route, and searches. False for another action.
bool RunRouteAction(BaseViewThreadContext& context, VeskCore::IFeature* feature, std::wstring_view action);
