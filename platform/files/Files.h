#pragma once

#include "platform/system/Errors.h"
#include "platform/system/Handles.h"

struct SECURITY_ATTRIBUTES;

constexpr DWORD GENERIC_READ = 0x80000000;
constexpr DWORD GENERIC_WRITE = 0x40000000;
/// Every write goes, in one step, to the end of the file.
constexpr DWORD FILE_APPEND_DATA = 4;

// What other openers may do meanwhile. This binds those who come through this layer, in any process. Deleting is
// always possible.
constexpr DWORD FILE_SHARE_READ = 1;
constexpr DWORD FILE_SHARE_WRITE = 2;
constexpr DWORD FILE_SHARE_DELETE = 4;

constexpr DWORD CREATE_NEW = 1;
constexpr DWORD CREATE_ALWAYS = 2;
constexpr DWORD OPEN_EXISTING = 3;
constexpr DWORD OPEN_ALWAYS = 4;

constexpr DWORD FILE_ATTRIBUTE_READONLY = 0x01;
constexpr DWORD FILE_ATTRIBUTE_DIRECTORY = 0x10;
constexpr DWORD FILE_ATTRIBUTE_NORMAL = 0x80;

constexpr DWORD INVALID_FILE_SIZE = 0xFFFFFFFF;
constexpr DWORD INVALID_FILE_ATTRIBUTES = 0xFFFFFFFF;

/// Where a read or write happens. Such a call leaves the file pointer alone, so threads may share the handle.
struct OVERLAPPED {
    DWORD Offset;
    DWORD OffsetHigh;
};

/// INVALID_HANDLE_VALUE on failure; a folder is refused.
HANDLE CreateFileW(const wchar_t* path, DWORD access, DWORD share, SECURITY_ATTRIBUTES* security, DWORD disposition,
                   DWORD flags, HANDLE templateFile);

/// Reads fewer bytes only at the end of the file, which is a success.
BOOL ReadFile(HANDLE file, void* buffer, DWORD count, DWORD* read, const OVERLAPPED* position);
BOOL WriteFile(HANDLE file, const void* buffer, DWORD count, DWORD* written, const OVERLAPPED* position);

DWORD GetFileSize(HANDLE file, DWORD* sizeHigh);

DWORD GetFileAttributesW(const wchar_t* path);
BOOL PathFileExistsW(const wchar_t* path);
BOOL DeleteFileW(const wchar_t* path);
BOOL CreateDirectoryW(const wchar_t* path, SECURITY_ATTRIBUTES* security);
BOOL RemoveDirectoryW(const wchar_t* path);
