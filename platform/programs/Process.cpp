#include "platform/programs/Process.h"

#include "platform/PluginCalls.h"
#include "platform/system/Errors.h"
#include "platform/system/Handles.h"

#include <cstdio>
#include <cstdlib>
#include <unistd.h>

using namespace Platform;

HANDLE GetCurrentProcess() {
    return INVALID_HANDLE_VALUE;
}

DWORD GetCurrentProcessId() {
    return static_cast<DWORD>(getpid());
}

BOOL DuplicateHandle(HANDLE sourceProcess, HANDLE source, HANDLE targetProcess, HANDLE* target, DWORD, BOOL,
                     DWORD options) {
    if (sourceProcess != GetCurrentProcess() || targetProcess != sourceProcess || options != DUPLICATE_SAME_ACCESS)
        return Fail(ERROR_NOT_SUPPORTED);
    auto object = FromHandle<KernelObject>(source);
    if (!object)
        return FALSE;
    *target = OpenHandle(std::move(object));
    return TRUE;
}

void OutputDebugStringA(const char* text) {
    if (text && std::getenv("VESK_DEBUG"))
        std::fputs(text, stderr);
}
