#pragma once

#include "platform/Types.h"

#include <cstddef>

using HGLOBAL = void*;

constexpr UINT GMEM_MOVEABLE = 0x0002;
constexpr UINT GMEM_DDESHARE = 0x2000;

/// A block of zero bytes.
HGLOBAL GlobalAlloc(UINT flags, std::size_t size);
void* GlobalLock(HGLOBAL block);
BOOL GlobalUnlock(HGLOBAL block);
std::size_t GlobalSize(HGLOBAL block);

/// Null on success.
HGLOBAL GlobalFree(HGLOBAL block);

/// Text as two-byte UTF-16 units (char16_t, not wchar_t) that end with a zero unit.
constexpr UINT CF_UNICODETEXT = 13;

/// The same number for the same name. Other programs get the format "HTML Format" as text/html.
UINT RegisterClipboardFormatW(const wchar_t* name);

/// False when the format is known to be missing. No other program is asked, so of their content it is seldom known. The
/// clipboard need not be open.
BOOL IsClipboardFormatAvailable(UINT format);

/// One thread at a time has the clipboard open, and only that thread may use the calls below. Without a display the
/// clipboard is this process's own.
BOOL OpenClipboard(HWND owner);
BOOL EmptyClipboard();

/// On success the block belongs to the clipboard; on failure, null, it stays the caller's.
HANDLE SetClipboardData(UINT format, HGLOBAL block);

/// The clipboard's own block, valid until it is closed; null without that format. Of other programs, only text is read.
/// That waits up to two seconds, as AskOthers does; null then also stands for one that keeps silent.
HANDLE GetClipboardData(UINT format);

/// Offers what was set to other programs.
BOOL CloseClipboard();
