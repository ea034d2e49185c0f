#pragma once

#include "platform/Types.h"

using HHOOK = struct HookHandle*;
using HOOKPROC = LRESULT (*)(int code, WPARAM wParam, LPARAM lParam);

/// Sees each mouse message of a thread before its window does: wParam is the message, lParam a MOUSEHOOKSTRUCT. An
/// answer other than 0 swallows it.
constexpr int WH_MOUSE = 7;
constexpr int HC_ACTION = 0;

struct MOUSEHOOKSTRUCT {
    POINT pt; ///< on the screen
    HWND hwnd;
};

/// The latest hook is called first. It ends with its thread at the latest.
HHOOK SetWindowsHookExW(int kind, HOOKPROC procedure, HINSTANCE unused, DWORD threadId);
BOOL UnhookWindowsHookEx(HHOOK hook);

/// From inside a hook: calls the one that was set before it.
LRESULT CallNextHookEx(HHOOK unused, int code, WPARAM wParam, LPARAM lParam);
