#pragma once

// The end of the user's session, which the system announces with SIGTERM. It cannot be refused.

/// From now on the first SIGTERM calls EndSession instead of ending the process; a second one ends it at once.
void WatchForSessionEnd();

/// Posts WM_ENDSESSION to every top-level window. From any thread.
void EndSession();

/// From then on a message box is not shown, and its question is answered "No".
bool IsSessionEnding();

/// Begins to connect to the display, if there is one, so that the first window need not wait for it.
void ConnectToDisplay();

/// Whether anybody sees the windows: there is a display, or a test drive plays the user.
bool HasUser();
