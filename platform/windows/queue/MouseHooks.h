#pragma once

#include "platform/windows/Messages.h"

namespace Platform {

/// Shows a mouse message to the calling thread's hooks; true when they swallow it. Takes the lock itself.
bool CallMouseHooks(const MSG& message);

} // namespace Platform
