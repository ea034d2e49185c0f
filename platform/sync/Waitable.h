#pragma once

#include "platform/system/Handles.h"

namespace Platform {

/// A kernel object that the wait functions accept.
class Waitable : public KernelObject {
public:
    enum class State { Unsignalled, Signalled, Abandoned };

    /// Takes what a successful wait takes. Runs under the scheduler's lock: it must not block or call wait functions.
    virtual State TryAcquire() = 0;

    /// True when the state changes without a call of WakeObjectWaiters, as that of a file descriptor or of an object
    /// shared with other processes does. Waits then ask again every few milliseconds.
    virtual bool NeedsPolling() const { return false; }

    /// Asks such an object to have waits woken by its changes from now on, in place of the polling. False when it
    /// can't.
    virtual bool WakeByItself() { return false; }
};

} // namespace Platform
