#pragma once

#include "api/idl/Controls.h"
#include "platform/objects/ComPtr.h"

class DependentCOMObjectList;
class VeskMessageLoopImitation;

/// A control that a plug-in can put on the ribbon or a tool bar of the frame that has this loop. The list keeps it
/// until the frame closes; after that it still holds its state. Throws for an unknown type.
ComPtr<VeskCore::IVeskControl> CreateVeskControlObject(VeskMessageLoopImitation& loop,
                                                       DependentCOMObjectList& dependents,
                                                       VeskCore::VeskControlType type);
