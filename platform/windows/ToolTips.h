#pragma once

#include "platform/windows/Controls.h"

/// Shows a text beside the pointer when that rests on a tool: a window, or a rectangle in one. Make it a WS_POPUP owned
/// by the tools' window. It never takes the focus or the mouse; a click or leaving the tool hides it.
constexpr const wchar_t* TOOLTIPS_CLASS = L"tooltips_class32";

constexpr DWORD TTS_ALWAYSTIP = 0x01; ///< always in effect, as is TTS_NOPREFIX
constexpr DWORD TTS_NOPREFIX = 0x02;

constexpr UINT TTF_IDISHWND = 0x0001; ///< the tool is the whole window in uId
constexpr UINT TTF_SUBCLASS = 0x0010; ///< the tooltip watches the mouse itself, without TTM_RELAYEVENT

/// As a tool's text: ask its window by TTN_GETDISPINFO.
inline const wchar_t* const LPSTR_TEXTCALLBACK = reinterpret_cast<const wchar_t*>(-1);

/// A tool is known by its hwnd and uId.
struct TOOLINFOW {
    UINT uFlags;
    HWND hwnd;
    UINT_PTR uId;
    RECT rect;
    const wchar_t* lpszText;
    const wchar_t* lpszTitle; ///< in bold above the text; may be null
};

constexpr UINT TTM_ACTIVATE = 0x0401;       ///< wParam: whether tips show at all
constexpr UINT TTM_SETDELAYTIME = 0x0403;   ///< wParam: which; lParam: milliseconds, or -1 for the standard
constexpr UINT TTM_RELAYEVENT = 0x0407;     ///< lParam: the MSG of a mouse or key message
constexpr UINT TTM_SETMAXTIPWIDTH = 0x0418; ///< lParam: pixels, beyond which the text wraps; 320 at first
constexpr UINT TTM_POP = 0x041C;            ///< hides the tip until the pointer comes to another tool

// lParam: a TOOLINFOW
constexpr UINT TTM_NEWTOOLRECT = 0x0434;
constexpr UINT TTM_ADDTOOL = 0x0432; ///< replaces a tool that is known
constexpr UINT TTM_DELTOOL = 0x0433;
constexpr UINT TTM_UPDATETIPTEXT = 0x0439;

constexpr WPARAM TTDT_RESHOW = 1;  ///< from one tool's tip to the next: 100 ms
constexpr WPARAM TTDT_AUTOPOP = 2; ///< how long a tip stays: 10 s
constexpr WPARAM TTDT_INITIAL = 3; ///< 500 ms

// By WM_NOTIFY to the tool's hwnd, with its uId as idFrom
constexpr UINT TTN_POP = -522u;
constexpr UINT TTN_GETDISPINFO = -530u;

/// The texts are copied when the notification returns. Without any, no tip shows.
struct NMTTDISPINFOW {
    NMHDR hdr;
    const wchar_t* lpszText;
    const wchar_t* lpszTitle;
};
