#pragma once

#include "platform/Types.h"

struct VS_FIXEDFILEINFO {
    DWORD dwFileVersionMS; ///< Major and minor number.
    DWORD dwFileVersionLS; ///< Build and revision.
    DWORD dwProductVersionMS;
    DWORD dwProductVersionLS;
};

/// The size of the file's version block; 0 when it has none. Only this system's own modules have one.
DWORD GetFileVersionInfoSizeW(const wchar_t* path, DWORD* unused);
BOOL GetFileVersionInfoW(const wchar_t* path, DWORD unused, DWORD size, void* block);

/// Points into the block: "\" is the VS_FIXEDFILEINFO, "\VarFileInfo\Translation" a list of pairs of 16-bit language
/// and code page. The size is in bytes.
BOOL VerQueryValueW(const void* block, const wchar_t* name, const void** value, UINT* size);
