#pragma once

#include "platform/sync/Sync.h"
#include "platform/windows/Messages.h"

#include <functional>

namespace Platform {

/// How a thread's own loop works. The loops that run inside its handlers keep to it, so that the user notices nothing.
struct ThreadLoop {
    std::function<void(MSG&)> handle;
    /// Called when no message is left; true wants another call.
    std::function<bool()> onIdle;

    /// Handles all messages and does the idle work. False when WM_QUIT, which stays queued, comes first.
    bool RunUntilIdle(const std::function<void()>& afterEach = [] {}) const;
};

/// For the calling thread. Until then its loop is a plain one.
void SetThreadLoop(ThreadLoop loop);

/// Waits for the object while the thread goes on with its work. False when WM_QUIT, which stays queued, comes first.
bool AwaitInLoop(HANDLE object);

/// Waits while `goesOn`, like AwaitInLoop. `handle` sees each message first, and answers false for what isn't its own.
bool RunDialogLoop(const std::function<bool()>& goesOn, const std::function<bool(const MSG&)>& handle);

} // namespace Platform
