#pragma once

#include "platform/Types.h"

#include <functional>

// The end of the user's session, which the system announces with SIGTERM, and that of the program's terminal, with
// SIGINT or SIGHUP. It cannot be refused.

/// From now on the first of these signals calls EndSession instead of ending the process; one that comes half a minute
/// later ends it at once. Those ignored until now stay so. Nor does SIGPIPE end the process.
void WatchForSessionEnd();

/// Posts WM_ENDSESSION to every top-level window. From any thread.
void EndSession();

/// From then on a message box is not shown, and its question is answered "No".
bool IsSessionEnding();

/// Sleeps for that long, or until the session ends; false then.
bool SleepInSession(DWORD milliseconds);

/// Begins to connect to the display, if there is one, so that the first window need not wait for it.
void ConnectToDisplay();

/// For a program that works without one: calls the function, on another thread, when the display has gone and with it
/// the user's session. Never when there is no display.
void WatchDisplay(std::function<void()> onEnd);

/// Whether anybody sees the windows: there is a display, or a test drive plays the user.
bool HasUser();
