#pragma once

#include "platform/windows/Controls.h"

/// A text field: caret, selection by mouse and keys, undo and redo, the clipboard, a context menu. Its text is the
/// window's text, with "\r\n" between lines. It also takes WM_CUT, WM_COPY, WM_PASTE, WM_CLEAR and WM_UNDO. In a field
/// of one line, which stands at half height, pasted line breaks become spaces.
constexpr const wchar_t* WC_EDIT = L"Edit";

/// The same control, but it sends only the notifications of its event mask, which is empty at first.
constexpr const wchar_t* RICHEDIT_CLASS = L"RichEdit20W";

constexpr DWORD ES_LEFT = 0x0000;
constexpr DWORD ES_MULTILINE = 0x0004; ///< wraps at words; with WS_VSCROLL it has a bar when the text needs one
constexpr DWORD ES_PASSWORD = 0x0020;
constexpr DWORD ES_AUTOVSCROLL = 0x0040; ///< always in effect, as is ES_AUTOHSCROLL
constexpr DWORD ES_AUTOHSCROLL = 0x0080;
constexpr DWORD ES_READONLY = 0x0800;
constexpr DWORD ES_WANTRETURN = 0x1000; ///< in a dialog, Enter begins a line
constexpr DWORD ES_NUMBER = 0x2000;

constexpr UINT EM_GETSEL = 0x00B0; ///< wParam and lParam: where to put start and end, as DWORDs; either may be null
constexpr UINT EM_SETSEL = 0x00B1; ///< from wParam to lParam, where the caret goes; -1 is the end
constexpr UINT EM_SCROLLCARET = 0x00B7;
constexpr UINT EM_REPLACESEL = 0x00C2; ///< lParam: the text
constexpr UINT EM_LIMITTEXT = 0x00C5;  ///< wParam: how long the user may make the text; 0 lifts the limit
constexpr UINT EM_CANUNDO = 0x00C6;
constexpr UINT EM_SETREADONLY = 0x00CF;
constexpr UINT EM_SETMARGINS = 0x00D3;    ///< wParam: which; lParam: left and right, in the low and the high word
constexpr UINT EM_GETMARGINS = 0x00D4;    ///< answers like that lParam
constexpr UINT EM_EXSETSEL = 0x0437;      ///< lParam: a CHARRANGE
constexpr UINT EM_SETBKGNDCOLOR = 0x0443; ///< lParam: the colour; with a wParam other than 0, back to the standard one
constexpr UINT EM_SETCHARFORMAT = 0x0444; ///< lParam: a CHARFORMATW, for all the text
constexpr UINT EM_SETEVENTMASK = 0x0445;  ///< lParam: ENM_ bits
constexpr UINT EM_REDO = 0x0454;
/// lParam: a hint, shown while the field is empty and has no focus; with a wParam other than 0 also when it has
constexpr UINT EM_SETCUEBANNER = 0x1501;

constexpr WPARAM EC_LEFTMARGIN = 1;
constexpr WPARAM EC_RIGHTMARGIN = 2;

// By WM_COMMAND
constexpr int EN_SETFOCUS = 0x0100;
constexpr int EN_KILLFOCUS = 0x0200;
constexpr int EN_CHANGE = 0x0300; ///< after each edit, and exactly once for each WM_SETTEXT, even of the same text

/// By WM_NOTIFY with a MSGFILTER, before a key message is handled. An answer other than 0 swallows the key.
constexpr UINT EN_MSGFILTER = 0x0700;

constexpr DWORD ENM_CHANGE = 0x00000001;
constexpr DWORD ENM_KEYEVENTS = 0x00010000;

struct MSGFILTER {
    NMHDR nmhdr;
    UINT msg;
    WPARAM wParam;
    LPARAM lParam;
};

struct CHARRANGE {
    LONG cpMin;
    LONG cpMax;
};

constexpr WPARAM SCF_ALL = 4;
constexpr DWORD CFM_COLOR = 0x40000000;

struct CHARFORMATW {
    DWORD dwMask;
    COLORREF crTextColor;
};
