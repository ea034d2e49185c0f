#pragma once

#include "platform/Types.h"

DWORD GetCurrentProcessId();

/// Goes to the standard error stream when the environment has VESK_DEBUG, as if a debugger were listening.
void OutputDebugStringA(const char* text);
