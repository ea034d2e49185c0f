#pragma once

#include "platform/sync/Sync.h"
#include "platform/windows/Messages.h"

#include <functional>
#include <vector>

// How waiting works
//
// A thread's loop takes turns: it handles a message, or does idle work. Each turn runs on a stack of its own
// (queue/Fiber.h). A handler that must wait, for a dialog's answer or the end of a thread, calls WaitInLoop. Its stack
// then rests, and the loop goes on with the next turn. When the wait is over, the loop goes on with that stack. So
// there are no loops inside loops, and any handler can be the first to end.
//
// One thing limits the order. A main window and all that it owns are a family, and its later handlers may use what the
// earlier ones keep. So within a family the later waits end before the earlier. A wait of no known family counts to
// all.
//
// Code that runs before the loop does, such as the start of the program, has no turn. Its WaitInLoop is the loop.
//
// Who waits for another program or a server, which may never answer, asks it through AskOthers.h.

namespace Platform {

/// How a thread's loop works, also while something waits.
struct ThreadLoop {
    std::function<void(MSG&)> handle;
    /// Called when no message is left; true wants another call.
    std::function<bool()> onIdle;
};

/// For the calling thread. Until then its loop is a plain one.
void SetThreadLoop(ThreadLoop loop);

/// Handles all messages and does the idle work. False when WM_QUIT, which stays queued, comes first. `afterEach` is
/// left out while handlers wait.
bool RunLoopUntilIdle(const std::function<void()>& afterEach = [] {});

/// Sleeps until there is a message, or the end of a handler's wait.
void AwaitNews();

/// Whether handlers wait that the thread's loop must let end.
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

// For those who read messages themselves

/// Has the loop handle a message that it has not read. Returns when its handler has ended or waits.
void HandleApart(const MSG& message);

/// For long work that lets the windows live meanwhile: handles the messages that are there, up to a WM_QUIT.
void HandleWaitingMessages();

/// Goes on with the latest handler whose wait may end, if there is one. GetMessageW does so by itself.
bool ResumeWaitingHandler();

} // namespace Platform
