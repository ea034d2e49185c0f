#pragma once

#include "platform/Types.h"

constexpr DWORD PD_RETURNDC = 0x100;
constexpr DWORD PD_RETURNDEFAULT = 0x400;

struct PRINTDLGW {
    DWORD lStructSize;
    HWND hwndOwner;
    HDC hDC;
    DWORD Flags;
    HINSTANCE hInstance;
};

/// Asks the print system for the default printer and shows nothing; FALSE when there is none. With PD_RETURNDC, hDC
/// receives a context whose GetDeviceCaps describe the printable part of its page; the caller deletes it with DeleteDC.
/// Without PD_RETURNDEFAULT it fails with ERROR_NOT_SUPPORTED.
BOOL PrintDlgW(PRINTDLGW* dialog);
