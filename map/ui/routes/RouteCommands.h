#pragma once

#include "platform/objects/ComPtr.h"

class MapView;
class RouteSearchState;

namespace VeskCore {
struct IPopupMenu;
}

/// Gives the map's menu the commands that set and remove the points of a route, at the place where it was opened.
void AddRouteCommands(const ComPtr<VeskCore::IPopupMenu>& menu, MapView& map, RouteSearchState& search);
