#include "core/fs/Operations.h"

#include "platform/files/Files.h"
#include "platform/files/Paths.h"

bool FileExists(const std::wstring& path) {
    if (GetFileAttributesW(path.c_str()) != INVALID_FILE_ATTRIBUTES)
        return true;
    const DWORD error = GetLastError();
    return error != ERROR_FILE_NOT_FOUND && error != ERROR_PATH_NOT_FOUND && error != ERROR_INVALID_PARAMETER &&
           error != ERROR_INVALID_NAME;
}

namespace Tesvil::fs {
namespace {

void require_directory(const wchar_t* who, const path& subject) {
    if (!is_directory(subject))
        throw filesystem_error(who, subject, L"path exists and is not a directory", error_kind::not_directory);
}

/// Its names are the system's own, and may end in a dot or hold a colon like any on Linux.
path from_system(const std::wstring& text) {
    return {text, NoNameCheck};
}

} // namespace

bool is_directory(const path& subject) {
    const DWORD attributes = GetFileAttributesW(subject.native().c_str());
    if (attributes == INVALID_FILE_ATTRIBUTES)
        throw filesystem_error(L"Tesvil::fs::is_directory", subject, GetLastError());
    return attributes & FILE_ATTRIBUTE_DIRECTORY;
}

bool create_directory(const path& subject) {
    constexpr const wchar_t* kWho = L"Tesvil::fs::create_directory";
    if (CreateDirectoryW(subject.native().c_str(), nullptr))
        return true;
    if (GetLastError() != ERROR_ALREADY_EXISTS)
        throw filesystem_error(kWho, subject, GetLastError());
    require_directory(kWho, subject);
    return false;
}

bool create_directories(const path& subject) {
    if (subject.empty())
        return false;
    if (FileExists(subject.native())) {
        require_directory(L"Tesvil::fs::create_directories", subject);
        return false;
    }
    create_directories(subject.parent_path());
    create_directory(subject);
    return true;
}

path current_path() {
    constexpr const wchar_t* kWho = L"Tesvil::fs::current_path";
    if (GetCurrentDirectoryW(0, nullptr) == 0)
        throw filesystem_error(kWho, L"size is 0");
    const std::wstring text = Platform::AskText(GetCurrentDirectoryW);
    if (text.empty())
        throw filesystem_error(kWho, path(), GetLastError());
    return from_system(text);
}

path system_complete(const path& subject) {
    if (subject.empty())
        return subject;
    const std::wstring text = Platform::AskText(
        [&](DWORD size, wchar_t* buffer) { return GetFullPathNameW(subject.string().c_str(), size, buffer, nullptr); });
    if (text.empty())
        throw filesystem_error(L"Tesvil::fs::system_complete", subject, L"size is 0", error_kind::other);
    return from_system(text);
}

} // namespace Tesvil::fs
