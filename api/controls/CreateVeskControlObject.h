#pragma once

#include "api/idl/Controls.h"
#include "platform/objects/ComPtr.h"

class BaseViewThreadContext;

/// A control that a plug-in can put on the ribbon or a tool bar. The view keeps it until its frame closes; after that
/// it still holds its state. Throws for an unknown type.
ComPtr<VeskCore::IVeskControl> CreateVeskControlObject(BaseViewThreadContext& context, VeskCore::VeskControlType type);
