#pragma once

#include "api/idl/Commands.h"
#include "platform/objects/ComPtr.h"

#include <span>

class VeskActionContainer;
class VeskMapInfoLayer;

/// A menu with a command for each of these blocks that is still there, which opens the callout of the object `id` on
/// the block's tab. It must not outlive the layer.
ComPtr<VeskCore::ICommandPopup> BuildBlockChoiceControl(VeskActionContainer& actions, VeskMapInfoLayer& layer,
                                                        std::span<const int> serials, int id);
