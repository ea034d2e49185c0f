#include "platform/programs/Process.h"

#include <cstdio>
#include <cstdlib>
#include <unistd.h>

DWORD GetCurrentProcessId() {
    return static_cast<DWORD>(getpid());
}

void OutputDebugStringA(const char* text) {
    if (text && std::getenv("VESK_DEBUG"))
        std::fputs(text, stderr);
}
