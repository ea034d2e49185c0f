#pragma once

#include "api/idl/Callouts.h"
#include "platform/objects/ComPtr.h"

class CalloutCOMObject;

/// The object of the engine's tab with this id. It holds no reference to the callout, which must detach it before it
/// ends (see ICalloutTabInternal). Throws when there is no such tab.
ComPtr<VeskCore::ICalloutTab> CreateCalloutTabObject(CalloutCOMObject& callout, int id);
