#pragma once

#include "api/idl/Menus.h"
#include "platform/objects/ComPtr.h"

#include <memory>

namespace VeskUtil {

class ActionContainer;

/// The commands that the keyboard runs. The table filters the messages of the container's loop, and has the container
/// run a command whose shortcut is pressed. A command's shortcut is read when it is first added.
ComPtr<VeskCore::IAcceleratorTable> CreateAcceleratorTable(std::shared_ptr<ActionContainer> container);

} // namespace VeskUtil
