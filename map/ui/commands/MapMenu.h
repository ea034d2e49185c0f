#pragma once

#include "api/idl/Menus.h"
#include "platform/objects/ComPtr.h"

class MapView;

/// The map's context menu with its standard commands, each of which says for itself whether it is shown and enabled.
ComPtr<VeskCore::IPopupMenu> CreateMapMenu(MapView& map);
