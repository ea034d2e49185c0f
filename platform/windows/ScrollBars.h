#pragma once

#include "platform/Types.h"

// A window's own scroll bars, which stand beside its client area, and the scroll bar control. A bar never moves by
// itself: it sends WM_VSCROLL or WM_HSCROLL to its window, or the control's parent, with a request in the low word of
// wParam and the control, if it is one, in lParam. The calls are for the window's own thread.

constexpr const wchar_t* WC_SCROLLBAR = L"ScrollBar";
constexpr DWORD SBS_HORZ = 0;
constexpr DWORD SBS_VERT = 1;

// Which bar
constexpr int SB_HORZ = 0;
constexpr int SB_VERT = 1;
constexpr int SB_CTL = 2;

// Requests; "up" is also left
constexpr int SB_LINEUP = 0;
constexpr int SB_LINEDOWN = 1;
constexpr int SB_PAGEUP = 2;
constexpr int SB_PAGEDOWN = 3;
constexpr int SB_THUMBPOSITION = 4; ///< the thumb was let go at nTrackPos
constexpr int SB_THUMBTRACK = 5;
constexpr int SB_TOP = 6;
constexpr int SB_BOTTOM = 7;
constexpr int SB_ENDSCROLL = 8;

constexpr UINT SIF_RANGE = 0x01;
constexpr UINT SIF_PAGE = 0x02;
constexpr UINT SIF_POS = 0x04;
constexpr UINT SIF_DISABLENOSCROLL = 0x08; ///< a bar with nothing to scroll stays, without a thumb
constexpr UINT SIF_TRACKPOS = 0x10;
constexpr UINT SIF_SHOWDISABLED = 0x20; ///< from now on, that bar has a pale thumb of its whole length
constexpr UINT SIF_ALL = SIF_RANGE | SIF_PAGE | SIF_POS | SIF_TRACKPOS;

struct SCROLLINFO {
    UINT cbSize;
    UINT fMask;
    int nMin;
    int nMax; ///< the last unit of the content
    UINT nPage;
    int nPos;
    int nTrackPos;
};

/// A new range or page shows or hides a window's own bar as needed, which sends WM_SIZE. Returns the position, which is
/// kept within the range.
int SetScrollInfo(HWND window, int bar, const SCROLLINFO* info, BOOL redraw);
BOOL GetScrollInfo(HWND window, int bar, SCROLLINFO* info);

int SetScrollPos(HWND window, int bar, int position, BOOL redraw);
int GetScrollPos(HWND window, int bar);

/// The position within the range that a request asks for, when a line is that many units.
int RequestedScrollPos(HWND window, int bar, int request, int line);
