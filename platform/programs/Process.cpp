#include "platform/programs/Process.h"

#include "platform/programs/ProgramFile.h"
#include "platform/system/Errors.h"
#include "platform/system/Handles.h"
#include "platform/text/CodePages.h"

#include <cstdio>
#include <cstdlib>
#include <dlfcn.h>
#include <filesystem>
#include <link.h>
#include <unistd.h>

using namespace Platform;

namespace {

// A module's handle is the dynamic loader's.
HMODULE ProgramModule() {
    static const auto program = static_cast<HMODULE>(dlopen(nullptr, RTLD_NOW));
    return program;
}

/// Also the right one when another file has taken the program's place, which the system tells by a suffix.
std::filesystem::path RunningProgramFile() {
    constexpr std::string_view kReplaced = " (deleted)";
    constexpr char kProgram[] = "/proc/self/exe";
    std::error_code error;
    std::string path = std::filesystem::read_symlink(kProgram, error);
    if (path.ends_with(kReplaced) && std::filesystem::hard_link_count(kProgram, error) == 0)
        path.resize(path.size() - kReplaced.size());
    return path;
}

/// Empty unless it was set.
std::filesystem::path& GivenProgramFile() {
    static std::filesystem::path path;
    return path;
}

/// Empty on failure.
std::filesystem::path FileOf(HMODULE module) {
    if (!module || module == ProgramModule())
        return GivenProgramFile().empty() ? KnownPath(RunningProgramFile()) : GivenProgramFile();
    link_map* loaded = nullptr;
    return dlinfo(module, RTLD_DI_LINKMAP, &loaded) == 0 ? KnownPath(loaded->l_name) : "";
}

} // namespace

std::filesystem::path Platform::KnownPath(const std::filesystem::path& file) {
    const std::filesystem::path versions = file.parent_path().parent_path();
    return versions.filename() == kVersionsFolder ? versions.parent_path() / file.filename() : file;
}

void Platform::SetProgramFile(std::string path) {
    GivenProgramFile() = std::move(path);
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

BOOL FreeLibrary(HMODULE module) {
    return (module && dlclose(module) == 0) || Fail(ERROR_MOD_NOT_FOUND);
}

void* GetProcAddress(HMODULE module, const char* name) {
    return dlsym(module ? module : ProgramModule(), name);
}

DWORD GetModuleFileNameW(HMODULE module, wchar_t* buffer, DWORD size) {
    if (size == 0)
        return Fail(ERROR_INSUFFICIENT_BUFFER);
    const std::wstring path = FromUtf8(FileOf(module).native());
    if (path.empty())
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
