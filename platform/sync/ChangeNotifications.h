#pragma once

#include "platform/system/Handles.h"

constexpr DWORD FILE_NOTIFY_CHANGE_FILE_NAME = 0x01;
constexpr DWORD FILE_NOTIFY_CHANGE_DIR_NAME = 0x02;
constexpr DWORD FILE_NOTIFY_CHANGE_ATTRIBUTES = 0x04;
constexpr DWORD FILE_NOTIFY_CHANGE_SIZE = 0x08; ///< Any write counts, as for the next one.
constexpr DWORD FILE_NOTIFY_CHANGE_LAST_WRITE = 0x10;

/// A handle for the wait functions, signalled from the first such change in the folder on; INVALID_HANDLE_VALUE on
/// failure.
HANDLE FindFirstChangeNotificationW(const wchar_t* folder, BOOL watchSubtree, DWORD filter);

/// Waits for the next change; those since the last successful wait are not lost.
BOOL FindNextChangeNotification(HANDLE notification);
BOOL FindCloseChangeNotification(HANDLE notification);
