#pragma once

#include "platform/drawing/Icons.h"

// CreateIconIndirect makes cursors at run time.

constexpr int IDC_ARROW = 32512;
constexpr int IDC_IBEAM = 32513;
constexpr int IDC_WAIT = 32514;
constexpr int IDC_CROSS = 32515;
constexpr int IDC_SIZENWSE = 32642;
constexpr int IDC_SIZENESW = 32643;
constexpr int IDC_SIZEWE = 32644;
constexpr int IDC_SIZENS = 32645;
constexpr int IDC_SIZEALL = 32646;
constexpr int IDC_NO = 32648;
constexpr int IDC_HAND = 32649;
constexpr int IDC_APPSTARTING = 32650;
constexpr int IDC_HELP = 32651;

/// One of the desktop's cursors, always under the same handle; or, by any other number, a cursor resource, under a new
/// handle for DestroyCursor. Null when there is none.
HCURSOR LoadCursorW(HINSTANCE module, int id);

/// A cursor that is being shown stays until another is set.
BOOL DestroyCursor(HCURSOR cursor);

/// The cursor over the calling thread's windows; null hides it. Returns the one before.
HCURSOR SetCursor(HCURSOR cursor);
HCURSOR GetCursor();
