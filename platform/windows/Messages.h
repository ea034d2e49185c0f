#pragma once

#include "platform/sync/Sync.h"
#include "platform/windows/MessageCodes.h"

// Each thread has a queue. Reading it first answers what other threads have sent, then gives posted messages in their
// order, WM_QUIT, input, WM_PAINT and WM_TIMER. An exception from a window procedure passes through DispatchMessageW
// and SendMessageW to their caller, also to a sender on another thread.

struct MSG {
    HWND hwnd;
    UINT message;
    WPARAM wParam;
    LPARAM lParam;
    DWORD time;
    POINT pt; ///< the pointer, on the screen
};

constexpr UINT PM_NOREMOVE = 0;
constexpr UINT PM_REMOVE = 1;
constexpr DWORD QS_ALLINPUT = 0x04FF;

/// From any thread; never waits. Without a window the message goes to the calling thread's own queue.
BOOL PostMessageW(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
BOOL PostThreadMessageW(DWORD threadId, UINT message, WPARAM wParam, LPARAM lParam);
void PostQuitMessage(int exitCode);

/// From any thread; waits for the window's thread, and meanwhile answers what is sent to the calling one. Hold no mutex
/// that the receiver may need. 0 when the window is gone.
LRESULT SendMessageW(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

/// FALSE for WM_QUIT, which a nested loop must post again; -1 for a filter window that does not exist.
BOOL GetMessageW(MSG* message, HWND window, UINT first, UINT last);
BOOL PeekMessageW(MSG* message, HWND window, UINT first, UINT last, UINT remove);

/// Posts WM_CHAR for the text that the key message just read has typed.
BOOL TranslateMessage(const MSG* message);
LRESULT DispatchMessageW(const MSG* message);

/// Reads, translates and dispatches until WM_QUIT, and returns its exit code.
int RunMessageLoop();

/// Where the pointer was on the screen, and when, for the message read last.
DWORD GetMessagePos();
LONG GetMessageTime();

/// WAIT_OBJECT_0 + count as soon as there is a message to read. The mask must be QS_ALLINPUT.
DWORD MsgWaitForMultipleObjects(DWORD count, const HANDLE* objects, BOOL waitAll, DWORD milliseconds, DWORD mask);

using TIMERPROC = void (*)(HWND window, UINT message, UINT_PTR id, DWORD time);

/// Starts or restarts a timer with a period of at least 10 ms, and returns its id. Ticks that are not read do not pile
/// up. Without a window the timer belongs to the calling thread and gets a new id.
UINT_PTR SetTimer(HWND window, UINT_PTR id, UINT milliseconds, TIMERPROC procedure);
BOOL KillTimer(HWND window, UINT_PTR id);
