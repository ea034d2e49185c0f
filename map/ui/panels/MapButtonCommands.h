#pragma once

#include "api/idl/Commands.h"
#include "platform/objects/ComPtr.h"

class BaseViewThreadContext;

// The commands of the buttons on the map. The context must outlive their use.

/// These three switch between their tool and the identify tool.
ComPtr<VeskCore::ICommandAction> CreateMapCommandButtonZoomRect(BaseViewThreadContext& context);
ComPtr<VeskCore::ICommandAction> CreateMapCommandButtonMeasure(BaseViewThreadContext& context);
ComPtr<VeskCore::ICommandAction> CreateMapCommandButtonDrawCircle(BaseViewThreadContext& context);

/// Opens the layers popup under the tool panel.
ComPtr<VeskCore::ICommandAction> CreateLayersButtonCommand(BaseViewThreadContext& context);
/// Raises or flattens the houses, in all open cities.
ComPtr<VeskCore::ICommandAction> CreatePseudo3DButtonCommand(BaseViewThreadContext& context);
