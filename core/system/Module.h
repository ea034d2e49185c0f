#pragma once

#include "platform/Types.h"

#include <string>

/// The full path of a module's file, by default the program's. Empty when it is unknown or has 260 characters or more.
std::wstring ModuleFilePath(HMODULE module = nullptr);

/// The folder of the program's file, without a final separator; "." when it is unknown.
std::wstring ProgramFolder();

/// The program's file name without folder and extension. Throws Tesvil::exception when it is unknown.
std::wstring ExeFileName();
