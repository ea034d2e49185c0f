#include "platform/files/Paths.h"

#include "platform/system/Errors.h"
#include "platform/text/CodePages.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <unistd.h>

namespace fs = std::filesystem;
using namespace Platform;

namespace {

bool StartsWithDrive(std::string_view path) {
    const bool letter = !path.empty() && (path[0] | 0x20) >= 'a' && (path[0] | 0x20) <= 'z';
    return letter && path.substr(1).starts_with(":/");
}

DWORD CopyPathOut(const fs::path& path, const std::error_code& error, wchar_t* buffer, DWORD size) {
    if (!error)
        return CopyOut(FromUtf8(path.native()), buffer, size);
    errno = error.value();
    return FailWithErrno();
}

} // namespace

DWORD GetCurrentDirectoryW(DWORD size, wchar_t* buffer) {
    std::error_code error;
    const fs::path current = fs::current_path(error);
    return CopyPathOut(current, error, buffer, size);
}

DWORD GetFullPathNameW(const wchar_t* path, DWORD size, wchar_t* buffer, wchar_t** fileName) {
    if (!path || !*path)
        return Fail(ERROR_INVALID_NAME);
    std::error_code error;
    const fs::path full = fs::absolute(NativePath(path), error).lexically_normal();
    const DWORD length = CopyPathOut(full, error, buffer, size);
    if (fileName && length > 0 && length < size)
        *fileName = full.has_filename() ? buffer + std::wstring_view(buffer).rfind(L'/') + 1 : nullptr;
    return length;
}

DWORD GetTempPathW(DWORD size, wchar_t* buffer) {
    const char* chosen = std::getenv("TMPDIR");
    return CopyPathOut(fs::path(chosen && *chosen ? chosen : "/tmp") / "", {}, buffer, size);
}

namespace Platform {

std::string NativePath(std::wstring_view path) {
    std::string native = ToUtf8(path);
    std::ranges::replace(native, '\\', '/');
    if (StartsWithDrive(native))
        native.erase(0, 2);
    return native;
}

std::wstring FileNameOf(std::wstring text, std::wstring_view ending) {
    constexpr std::size_t kLongest = 246; // bytes
    std::ranges::replace_if(
        text, [](wchar_t unit) { return unit == 0 || unit == L'/' || unit == L'\\'; }, L'_');
    const std::size_t room = kLongest - ToUtf8(ending).size();
    while (ToUtf8(text).size() > room)
        text.pop_back();
    text.append(ending);
    return text == L"." || text == L".." ? std::wstring(text.size(), L'_') : text;
}

DWORD CopyOut(std::wstring_view text, wchar_t* buffer, DWORD size) {
    const auto length = static_cast<DWORD>(text.size());
    if (!buffer || length >= size)
        return length + 1;
    *std::ranges::copy(text, buffer).out = 0;
    return length;
}

BOOL FailForPath(const std::string& nativePath) {
    if (errno != ENOENT)
        return FailWithErrno();
    const fs::path folder = fs::path(nativePath).parent_path();
    const bool folderExists = folder.empty() ? !nativePath.empty() : access(folder.c_str(), F_OK) == 0;
    return Fail(folderExists ? ERROR_FILE_NOT_FOUND : ERROR_PATH_NOT_FOUND);
}

} // namespace Platform
