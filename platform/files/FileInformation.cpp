#include "platform/files/FileInformation.h"

#include "platform/files/FileObject.h"
#include "platform/files/Paths.h"
#include "platform/text/CodePages.h"
#include "platform/text/LetterCase.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <deque>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

using namespace Platform;

namespace {

struct FileSearch : KernelObject {
    std::deque<WIN32_FIND_DATAW> left;
};

DWORD High(std::uint64_t number) {
    return static_cast<DWORD>(number >> 32);
}

DWORD Low(std::uint64_t number) {
    return static_cast<DWORD>(number);
}

FILETIME ToFileTime(const timespec& time) {
    constexpr std::int64_t kSecondsBefore1970 = 11'644'473'600;
    const std::uint64_t steps = (time.tv_sec + kSecondsBefore1970) * 10'000'000 + time.tv_nsec / 100;
    return {Low(steps), High(steps)};
}

/// Both in folded case.
bool Matches(std::wstring_view name, std::wstring_view pattern) {
    // After a mismatch the last "*" takes one character more.
    std::size_t at = 0, step = 0, afterStar = pattern.npos, starEnd = 0;
    while (at < name.size()) {
        if (step < pattern.size() && pattern[step] == L'*') {
            afterStar = ++step;
            starEnd = at;
        } else if (step < pattern.size() && (pattern[step] == L'?' || pattern[step] == name[at])) {
            ++step;
            ++at;
        } else if (afterStar != pattern.npos) {
            step = afterStar;
            at = ++starEnd;
        } else {
            return false;
        }
    }
    return pattern.find_first_not_of(L'*', step) == pattern.npos;
}

void AddIfMatching(FileSearch& search, const std::filesystem::path& path, std::wstring_view pattern) {
    std::wstring name = FromUtf8(path.filename().string());
    struct stat status;
    if (Matches(FoldCase(name), pattern) && stat(path.c_str(), &status) == 0)
        search.left.push_back({AttributesOfMode(status.st_mode), ToFileTime(status.st_mtim), High(status.st_size),
                               Low(status.st_size), std::move(name)});
}

} // namespace

BOOL GetFileInformationByHandle(HANDLE handle, BY_HANDLE_FILE_INFORMATION* information) {
    const auto file = FromHandle<FileObject>(handle);
    if (!file)
        return FALSE;
    struct stat status;
    if (fstat(file->descriptor.Get(), &status) != 0)
        return FailWithErrno();

    *information = {.dwFileAttributes = AttributesOfMode(status.st_mode),
                    .ftLastAccessTime = ToFileTime(status.st_atim),
                    .ftLastWriteTime = ToFileTime(status.st_mtim),
                    .dwVolumeSerialNumber = Low(status.st_dev),
                    .nFileSizeHigh = High(status.st_size),
                    .nFileSizeLow = Low(status.st_size),
                    .nNumberOfLinks = Low(status.st_nlink),
                    .nFileIndexHigh = High(status.st_ino),
                    .nFileIndexLow = Low(status.st_ino)};
    return TRUE;
}

BOOL IsFileAtPath(HANDLE handle, const wchar_t* path) {
    const auto file = FromHandle<FileObject>(handle);
    struct stat opened, named;
    return file && fstat(file->descriptor.Get(), &opened) == 0 && stat(NativePath(path).c_str(), &named) == 0 &&
           opened.st_dev == named.st_dev && opened.st_ino == named.st_ino;
}

BOOL FlushFileBuffers(HANDLE handle) {
    const auto file = FromHandle<FileObject>(handle);
    return file && (fsync(file->descriptor.Get()) == 0 || (errno == EIO ? Fail(ERROR_WRITE_FAULT) : FailWithErrno()));
}

BOOL MoveFileExW(const wchar_t* path, const wchar_t* newPath, DWORD flags) {
    const std::string from = NativePath(path), to = NativePath(newPath);
    if (flags & MOVEFILE_REPLACE_EXISTING)
        return rename(from.c_str(), to.c_str()) == 0 || FailWithErrno();
    if (renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0)
        return TRUE;
    if (errno != EINVAL) // which network disks answer, for they can't look and rename in one step
        return FailWithErrno();
    if (link(from.c_str(), to.c_str()) == 0)
        return unlink(from.c_str()) == 0 || FailWithErrno();
    if (faccessat(AT_FDCWD, to.c_str(), F_OK, AT_SYMLINK_NOFOLLOW) == 0)
        return Fail(ERROR_ALREADY_EXISTS);
    return rename(from.c_str(), to.c_str()) == 0 || FailWithErrno();
}

HANDLE FindFirstFileW(const wchar_t* pattern, WIN32_FIND_DATAW* found) {
    const std::filesystem::path native = NativePath(pattern ? pattern : L"");
    const std::filesystem::path folder = native.has_parent_path() ? native.parent_path() : ".";
    const std::wstring names = native.filename() == "*.*" ? L"*" : FoldCase(FromUtf8(native.filename().string()));

    std::error_code error;
    std::filesystem::directory_iterator entry(folder, error);
    if (error) {
        Fail(error == std::errc::permission_denied ? ERROR_ACCESS_DENIED : ERROR_PATH_NOT_FOUND);
        return INVALID_HANDLE_VALUE;
    }

    const auto search = std::make_shared<FileSearch>();
    AddIfMatching(*search, folder / ".", names);
    AddIfMatching(*search, folder / "..", names);
    for (; !error && entry != std::filesystem::directory_iterator(); entry.increment(error))
        AddIfMatching(*search, entry->path(), names);
    if (search->left.empty()) {
        Fail(ERROR_FILE_NOT_FOUND);
        return INVALID_HANDLE_VALUE;
    }

    std::ranges::sort(search->left, {},
                      [](const WIN32_FIND_DATAW& file) { return std::pair(FoldCase(file.cFileName), file.cFileName); });
    const HANDLE handle = OpenHandle(search);
    FindNextFileW(handle, found);
    return handle;
}

BOOL FindNextFileW(HANDLE handle, WIN32_FIND_DATAW* found) {
    const auto search = FromHandle<FileSearch>(handle);
    if (!search)
        return FALSE;
    if (search->left.empty())
        return Fail(ERROR_NO_MORE_FILES);
    *found = std::move(search->left.front());
    search->left.pop_front();
    return TRUE;
}

BOOL FindClose(HANDLE handle) {
    return FromHandle<FileSearch>(handle) && CloseHandle(handle);
}
