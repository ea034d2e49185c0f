#pragma once

#include "platform/sync/Sync.h"
#include "platform/windows/Messages.h"

#include <functional>
#include <vector>

// A handler that waits, for a dialog's answer or the end of a thread, runs the thread's loop meanwhile. A main window
// and all that it owns are a family. What another family's handlers wait for doesn't hold up this wait: each ends as
// soon as it's over. Only within a family must the later waits end before the earlier; one of no known family counts to
// all.

namespace Platform {

/// How a thread's own loop works. The loops that run inside its handlers keep to it, so that the user notices nothing.
struct ThreadLoop {
    std::function<void(MSG&)> handle;
    /// Called when no message is left; true wants another call.
    std::function<bool()> onIdle;

    /// Handles all messages and does the idle work. False when WM_QUIT, which stays queued, comes first. `afterEach` is
    /// left out while handlers wait.
    bool RunUntilIdle(const std::function<void()>& afterEach = [] {}) const;
};

/// For the calling thread. Until then its loop is a plain one.
void SetThreadLoop(ThreadLoop loop);

/// Sleeps until there is a message, or the end of a handler's wait.
void AwaitNews();

/// Goes on with the latest handler whose wait may end, if there is one. GetMessageW does so too, for simpler loops.
bool ResumeWaitingHandler();

/// Whether handlers wait that the thread's own loop must let end.
bool HasWaitingHandlers();

/// What a handler waits for. What `handle` throws ends the wait, and comes out of it.
struct LoopWait {
    std::function<bool()> goesOn;
    /// Sees each message first, and answers false for what isn't its own. May be empty.
    std::function<bool(const MSG&)> handle;
    /// A dialog, and the window that it keeps disabled. The wait belongs to their families, and to that of the message
    /// which is being handled.
    HWND dialog = nullptr;
    HWND owner = nullptr;
    /// Ends with the first of them that is signalled, and stays so.
    std::vector<HANDLE> objects;
    /// It belongs to no family, and no other wait holds it up.
    bool standsAlone = false;
    /// Called again and again when it's over but must let a later one end first. May be empty.
    std::function<void()> onHeldUp;
};

/// Waits while the thread goes on with its work. False when WM_QUIT, which stays queued, comes first.
bool WaitInLoop(LoopWait wait);

} // namespace Platform
