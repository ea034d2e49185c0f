#include "platform/system/Process.h"

#include "platform/system/CodePages.h"
#include "platform/system/Errors.h"
#include "platform/system/Handles.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <unistd.h>

using namespace Platform;

struct ModuleHandle {};

namespace {
ModuleHandle ownModule;
}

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

HMODULE GetModuleHandleW(const wchar_t* name) {
    if (!name)
        return &ownModule;
    SetLastError(ERROR_MOD_NOT_FOUND);
    return nullptr;
}

DWORD GetModuleFileNameW(HMODULE module, wchar_t* buffer, DWORD size) {
    if (!IsOwnModule(module))
        return 0;
    if (size == 0)
        return Fail(ERROR_INSUFFICIENT_BUFFER);
    std::error_code error;
    const std::wstring path = FromUtf8(std::filesystem::read_symlink("/proc/self/exe", error).native());
    if (error)
        return Fail(ERROR_FILE_NOT_FOUND);

    buffer[path.copy(buffer, size - 1)] = 0;
    if (path.size() < size)
        return static_cast<DWORD>(path.size());
    SetLastError(ERROR_INSUFFICIENT_BUFFER);
    return size;
}

void OutputDebugStringA(const char* text) {
    if (text && std::getenv("VESK_DEBUG"))
        std::fputs(text, stderr);
}

void OutputDebugStringW(const wchar_t* text) {
    if (text)
        OutputDebugStringA(ToUtf8(text).c_str());
}

bool Platform::IsOwnModule(HMODULE module) {
    return !module || module == &ownModule || Fail(ERROR_MOD_NOT_FOUND);
}
