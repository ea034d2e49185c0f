#pragma once

#include "platform/files/Files.h"

#include <string>

/// Steps of 100 ns since the year 1601 began, in UTC.
struct FILETIME {
    DWORD dwLowDateTime;
    DWORD dwHighDateTime;
    bool operator==(const FILETIME&) const = default;
};

/// The volume's number and the index together tell one file from all others.
struct BY_HANDLE_FILE_INFORMATION {
    DWORD dwFileAttributes;
    FILETIME ftLastAccessTime;
    FILETIME ftLastWriteTime;
    DWORD dwVolumeSerialNumber;
    DWORD nFileSizeHigh;
    DWORD nFileSizeLow;
    DWORD nNumberOfLinks;
    DWORD nFileIndexHigh;
    DWORD nFileIndexLow;
};

BOOL GetFileInformationByHandle(HANDLE file, BY_HANDLE_FILE_INFORMATION* information);

/// Whether the path still leads to the open file, which anybody may have deleted or replaced meanwhile.
BOOL IsFileAtPath(HANDLE file, const wchar_t* path);

/// Returns when what was written to the file is on the disk.
BOOL FlushFileBuffers(HANDLE file);

constexpr DWORD MOVEFILE_REPLACE_EXISTING = 1;

/// Renames within one file system, in one step: whoever opens the new name finds the old file or the new one.
BOOL MoveFileExW(const wchar_t* path, const wchar_t* newPath, DWORD flags);

struct WIN32_FIND_DATAW {
    DWORD dwFileAttributes;
    FILETIME ftLastWriteTime;
    DWORD nFileSizeHigh;
    DWORD nFileSizeLow;
    std::wstring cFileName;
};

/// Lists what a folder holds at this moment, "." and ".." too, in the order of the names in any case. The last name of
/// the pattern may hold "*" and "?", and matches in any case; "*.*" matches every name. INVALID_HANDLE_VALUE with
/// ERROR_FILE_NOT_FOUND when nothing matches, with ERROR_PATH_NOT_FOUND when there is no such folder.
HANDLE FindFirstFileW(const wchar_t* pattern, WIN32_FIND_DATAW* found);

/// Fails with ERROR_NO_MORE_FILES at the end.
BOOL FindNextFileW(HANDLE search, WIN32_FIND_DATAW* found);
BOOL FindClose(HANDLE search);
