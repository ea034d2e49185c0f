#pragma once

#include "platform/Types.h"

#include <memory>

/// Stands for the calling process; needs no closing.
HANDLE GetCurrentProcess();
DWORD GetCurrentProcessId();

constexpr DWORD DUPLICATE_SAME_ACCESS = 2;

/// A second handle of the same object, within this process and with the same access.
BOOL DuplicateHandle(HANDLE sourceProcess, HANDLE source, HANDLE targetProcess, HANDLE* target, DWORD access,
                     BOOL inherit, DWORD options);

/// Loads a shared library as a module, or counts one more use of it. Null, with ERROR_MOD_NOT_FOUND, on failure.
HMODULE LoadLibraryW(const wchar_t* path);
BOOL FreeLibrary(HMODULE module);

/// What the module exports under that name, or null.
void* GetProcAddress(HMODULE module, const char* name);

/// The length of the module's full path; the size of the buffer when the path had to be cut; 0 on failure.
DWORD GetModuleFileNameW(HMODULE module, wchar_t* buffer, DWORD size);

/// Goes to the standard error stream when the environment has VESK_DEBUG, as if a debugger were listening.
void OutputDebugStringA(const char* text);
