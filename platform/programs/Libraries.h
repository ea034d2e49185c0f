#pragma once

#include "platform/Types.h"

#include <string>

// Modules: the program itself, for which the handle may be null, and the shared libraries that it has loaded.

constexpr DWORD ERROR_BAD_EXE_FORMAT = 193;

/// Loads a shared library as a module, or counts one more use of it. Null, with ERROR_MOD_NOT_FOUND, on failure.
HMODULE LoadLibraryW(const wchar_t* path);
BOOL FreeLibrary(HMODULE module);

/// What the module exports under that name, or null.
void* GetProcAddress(HMODULE module, const char* name);

/// The length of the module's full path; the size of the buffer when the path had to be cut; 0 on failure.
DWORD GetModuleFileNameW(HMODULE module, wchar_t* buffer, DWORD size);

namespace Platform {

/// Why the calling thread's last LoadLibraryW has failed, in words for a log.
std::wstring LastLoadFailure();

/// The module in which a function or a static variable lies: so a library finds its own file and resources. No use of
/// it is counted. Null for any other address.
HMODULE ModuleAt(const void* address);

} // namespace Platform
