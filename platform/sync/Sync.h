#pragma once

#include "platform/sync/Clock.h"
#include "platform/system/Handles.h"

#include <functional>

// Events, mutexes and threads; their handles are closed with CloseHandle.
//
// An object with a name is shared by this user's processes: all ("Global\Name"), or those with the same runtime folder
// ("Local\Name", or no prefix). It exists while one of them has it open, and no other user can hold it. Creating one
// that exists opens it and sets ERROR_ALREADY_EXISTS. The environment variable VESK_OBJECTS_FOLDER names another folder
// for both kinds. Security attributes and access masks are not looked at.

constexpr DWORD INFINITE = 0xFFFFFFFF;
constexpr DWORD WAIT_OBJECT_0 = 0;
constexpr DWORD WAIT_ABANDONED = 0x80; ///< the mutex is now yours; its last holder ended without releasing it
constexpr DWORD WAIT_ABANDONED_0 = WAIT_ABANDONED;
constexpr DWORD WAIT_TIMEOUT = 258;
constexpr DWORD WAIT_FAILED = 0xFFFFFFFF;

constexpr DWORD SYNCHRONIZE = 0x00100000;

HANDLE CreateEventW(const void* security, BOOL manualReset, BOOL initialState, const wchar_t* name);
BOOL SetEvent(HANDLE event);
BOOL ResetEvent(HANDLE event);

/// The holder may take the mutex again, and releases it as often as it took it.
HANDLE CreateMutexW(const void* security, BOOL initialOwner, const wchar_t* name);
HANDLE OpenMutexW(DWORD access, BOOL inherit, const wchar_t* name);
BOOL ReleaseMutex(HANDLE mutex);

/// Starts a thread whose handle is signalled when it has ended. Unlike a std::thread, it can be waited for with a
/// time-out, and the virtual clock knows it from its start.
HANDLE CreateThread(std::function<void()> work, DWORD* threadId = nullptr);
DWORD GetCurrentThreadId();

DWORD WaitForSingleObject(HANDLE object, DWORD milliseconds);

/// Waits for the first object that is signalled. Waiting for all at once fails with ERROR_NOT_SUPPORTED.
DWORD WaitForMultipleObjects(DWORD count, const HANDLE* objects, BOOL waitAll, DWORD milliseconds);
