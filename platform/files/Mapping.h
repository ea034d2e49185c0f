#pragma once

#include "platform/files/Files.h"

constexpr DWORD PAGE_READONLY = 2;
constexpr DWORD FILE_MAP_READ = 4;

/// A mapping of the whole file for reading, which it keeps open; sizes must be 0 and the name null. Null on failure,
/// also for an empty file.
HANDLE CreateFileMappingW(HANDLE file, SECURITY_ATTRIBUTES* security, DWORD protection, DWORD sizeHigh, DWORD sizeLow,
                          const wchar_t* name);

/// The whole file: offset and size must be 0. The view outlives the handles. Null on failure.
///
/// When a page can't be read, as the file has been cut or its medium has gone, the view holds only zeroes from then on.
void* MapViewOfFile(HANDLE mapping, DWORD access, DWORD offsetHigh, DWORD offsetLow, std::size_t size);
BOOL UnmapViewOfFile(const void* address);

namespace Platform {

std::size_t SizeOfView(const void* address);

/// False once the view holds zeroes in place of the file.
bool IsViewReadable(const void* address);

/// Puts zeroes in place of the file, for when its bytes are no longer those that were looked at before.
void BlankView(const void* address);

} // namespace Platform
