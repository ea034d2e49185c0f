#pragma once

#include "platform/Types.h"

#include <string>

// Beyond LoadLibraryW and its fellows in Process.h.

constexpr DWORD ERROR_BAD_EXE_FORMAT = 193;

namespace Platform {

/// Why the calling thread's last LoadLibraryW has failed, in words for a log.
std::wstring LastLoadFailure();

/// The module in which a function or a static variable lies: so a library finds its own file and resources. No use of
/// it is counted. Null for any other address.
HMODULE ModuleAt(const void* address);

} // namespace Platform
