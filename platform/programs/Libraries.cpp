#include "platform/programs/Libraries.h"

#include "platform/files/Paths.h"
#include "platform/programs/ProgramFile.h"
#include "platform/system/Errors.h"
#include "platform/text/CodePages.h"

#include <cstring>
#include <dlfcn.h>
#include <filesystem>
#include <fstream>
#include <link.h>

using namespace Platform;

namespace {

// A module's handle is the dynamic loader's.
HMODULE ProgramModule() {
    static const auto program = static_cast<HMODULE>(dlopen(nullptr, RTLD_NOW));
    return program;
}

/// Empty on failure.
std::filesystem::path FileOf(HMODULE module) {
    if (!module || module == ProgramModule())
        return GetProgramFile();
    link_map* loaded = nullptr;
    return dlinfo(module, RTLD_DI_LINKMAP, &loaded) == 0 ? KnownPath(loaded->l_name) : "";
}

thread_local std::string lastFailure;

HMODULE FailToLoad(DWORD error, std::string reason) {
    lastFailure = std::move(reason);
    SetLastError(error);
    return nullptr;
}

template <class Header>
bool Read(std::istream& file, Header& header) {
    return static_cast<bool>(file.read(reinterpret_cast<char*>(&header), sizeof header));
}

/// The loader maps the segments without looking at the file's size, and the process dies when it touches what is
/// missing.
bool HoldsAllSegments(const std::filesystem::path& path, std::uintmax_t size) {
    std::ifstream file(path, std::ios::binary);
    ElfW(Ehdr) header;
    if (!Read(file, header) || std::memcmp(header.e_ident, ELFMAG, SELFMAG) != 0 || header.e_phoff > size)
        return false;

    file.seekg(static_cast<std::streamoff>(header.e_phoff));
    for (int index = 0; index < header.e_phnum; ++index) {
        ElfW(Phdr) segment;
        if (!Read(file, segment) || segment.p_offset > size || segment.p_filesz > size - segment.p_offset)
            return false;
    }
    return true;
}

} // namespace

HMODULE LoadLibraryW(const wchar_t* path) {
    std::error_code error;
    const std::filesystem::path file = std::filesystem::absolute(NativePath(path), error);
    const std::uintmax_t size = std::filesystem::file_size(file, error);
    if (error)
        return FailToLoad(ERROR_MOD_NOT_FOUND, error.message());
    if (!HoldsAllSegments(file, size))
        return FailToLoad(ERROR_BAD_EXE_FORMAT, "no library, or one that is cut short");

    void* module = dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL);
    return module ? static_cast<HMODULE>(module) : FailToLoad(ERROR_MOD_NOT_FOUND, dlerror());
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

std::wstring Platform::LastLoadFailure() {
    return FromUtf8(lastFailure);
}

HMODULE Platform::ModuleAt(const void* address) {
    Dl_info symbol{};
    void* loaded = nullptr;
    if (!dladdr1(address, &symbol, &loaded, RTLD_DL_LINKMAP))
        return nullptr;

    const char* name = static_cast<link_map*>(loaded)->l_name;
    void* module = dlopen(*name ? name : nullptr, RTLD_NOW | RTLD_NOLOAD);
    if (module)
        dlclose(module);
    return static_cast<HMODULE>(module);
}
