#pragma once

#include "api/idl/Commands.h"
#include "api/idl/Contexts.h"
#include "api/idl/Geometry.h"
#include "platform/objects/ComPtr.h"

// Small objects that travel with a command, a menu or an event.

namespace VeskUtil {

/// An empty bag of named values, which is an IContextBase2 too. Nothing leaves it, and a locked value never changes.
ComPtr<VeskCore::IContextBase> CreateContextBase();

/// Such a bag that also tells where the map's menu was opened. Each position may be null.
ComPtr<VeskCore::IPopupMenuMapViewContext> CreateContextMenuMapViewContext(ComPtr<VeskCore::IDevPoint> screenPos,
                                                                           ComPtr<VeskCore::IDevPoint> clientPos,
                                                                           ComPtr<VeskCore::IMapPoint> mapPos);

/// Names the control that the ribbon shows as a command's pop-up.
ComPtr<VeskCore::ICommandPopup> CreateCommandPopup(ComPtr<IUnknown> control);

/// For one event. Once a sink has set Done, no other can take that back.
ComPtr<VeskCore::IStatusFeedback> CreateStatusFeedback();

} // namespace VeskUtil
