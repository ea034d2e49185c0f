#pragma once

#include "platform/sync/Sync.h"

#include <functional>

namespace Platform {

/// The calling thread's own loop: it handles all messages and does the idle work, and answers false when it meets
/// WM_QUIT, which stays queued. AwaitInLoop runs it from inside a message's handler. Empty for a plain loop.
void SetThreadLoop(std::function<bool()> runUntilIdle);

/// Waits for the object while the thread goes on with its work: the user notices nothing. False when WM_QUIT, which
/// stays queued, comes first.
bool AwaitInLoop(HANDLE object);

} // namespace Platform
