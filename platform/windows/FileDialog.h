#pragma once

#include "platform/Types.h"

// The desktop's dialogs for choosing a file. They are modal to their owner, and the calling thread's other windows go
// on working. They are cancelled when their owner goes, and when nobody could answer, because there is neither a
// display nor a test drive.

constexpr DWORD OFN_OVERWRITEPROMPT = 0x0002;
constexpr DWORD OFN_HIDEREADONLY = 0x0004; ///< always in effect
constexpr DWORD OFN_PATHMUSTEXIST = 0x0800;
constexpr DWORD OFN_FILEMUSTEXIST = 0x1000;

struct OPENFILENAMEW {
    HWND hwndOwner;
    const wchar_t* lpstrFilter; ///< Null, or pairs of a name and patterns: L"KML Files\0*.kml;*.kmz\0".
    wchar_t* lpstrFile;         ///< The name to propose, or an empty text; receives the full path.
    DWORD nMaxFile;             ///< The size of that buffer.
    DWORD Flags;
    const wchar_t* lpstrDefExt; ///< Null, or the extension, without its dot, for a name that is given none.
};

/// FALSE with the last error 0 when the user cancels. A file that the flags forbid is refused, and the user asked
/// again.
BOOL GetOpenFileNameW(OPENFILENAMEW* dialog);
BOOL GetSaveFileNameW(OPENFILENAMEW* dialog);
