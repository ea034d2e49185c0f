#pragma once

#include "platform/drawing/Icons.h"
#include "platform/windows/Dialogs.h"

constexpr UINT MB_OK = 0x0000;
constexpr UINT MB_OKCANCEL = 0x0001;
constexpr UINT MB_YESNOCANCEL = 0x0003;
constexpr UINT MB_YESNO = 0x0004;
constexpr UINT MB_ICONERROR = 0x0010;
constexpr UINT MB_ICONQUESTION = 0x0020;
constexpr UINT MB_ICONWARNING = 0x0030;
constexpr UINT MB_ICONINFORMATION = 0x0040;
constexpr UINT MB_DEFBUTTON2 = 0x0100;
constexpr UINT MB_TASKMODAL = 0x2000; ///< without an owner, disables all top-level windows of the thread

constexpr int IDI_WARNING = 32515;
constexpr int IDI_INFORMATION = 32516;

/// One of the message boxes' icons, of 32 by 32 pixels, under a new handle for DestroyIcon. Null for any other number.
HICON LoadIconW(HINSTANCE unused, int id);

/// The id of the text's control, for tests that read it.
constexpr int kMessageBoxTextId = 0xFFFF;

/// Returns the chosen button's id, or 0 on failure. When nobody could answer, because there is neither a display nor a
/// test drive, the text goes to the standard error stream and the answer is the last button: cancel, no or OK.
int MessageBoxW(HWND owner, const wchar_t* text, const wchar_t* caption, UINT type);
