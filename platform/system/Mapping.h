#pragma once

#include "platform/system/Files.h"

constexpr DWORD PAGE_READONLY = 2;
constexpr DWORD PAGE_READWRITE = 4;

constexpr DWORD FILE_MAP_WRITE = 2;
constexpr DWORD FILE_MAP_READ = 4;

struct SYSTEM_INFO {
    DWORD dwAllocationGranularity;
};

void GetSystemInfo(SYSTEM_INFO* info);

/// A mapping of the whole file, which it keeps open; sizes must be 0 and the name null. Null on failure, also for an
/// empty file.
HANDLE CreateFileMappingW(HANDLE file, SECURITY_ATTRIBUTES* security, DWORD protection, DWORD sizeHigh, DWORD sizeLow,
                          const wchar_t* name);

/// The granularity must divide the offset, and the range must lie in the file; size 0 means up to its end. The view
/// outlives the handles. Null on failure.
void* MapViewOfFile(HANDLE mapping, DWORD access, DWORD offsetHigh, DWORD offsetLow, std::size_t size);
BOOL UnmapViewOfFile(const void* address);
