#pragma once

#include "platform/Types.h"

#include <string>

/// A plug-in's library, which is loaded at the first request and stays until FreeModules. Throws tstd::umsgexception
/// with the reason when it cannot be loaded.
HMODULE LoadModule(const std::wstring& path);

/// At the program's end, when nothing holds an object of a plug-in any more.
void FreeModules();
