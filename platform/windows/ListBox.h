#pragma once

#include "platform/windows/Controls.h"

/// A list of texts, of which one may be selected. Its scroll bar shows when it is needed. Indexes go in wParam.
constexpr const wchar_t* WC_LISTBOX = L"ListBox";

constexpr DWORD LBS_NOTIFY = 0x0001;
constexpr DWORD LBS_SORT = 0x0002;
constexpr DWORD LBS_OWNERDRAWFIXED = 0x0010;    ///< WM_DRAWITEM; LB_SETITEMHEIGHT gives the height
constexpr DWORD LBS_OWNERDRAWVARIABLE = 0x0020; ///< WM_DRAWITEM, and WM_MEASUREITEM for each item that is added
constexpr DWORD LBS_MULTICOLUMN = 0x0200;       ///< the items go down and then across; all have one height
constexpr DWORD LBS_HASSTRINGS = 0x0040;        ///< always in effect, as is LBS_NOINTEGRALHEIGHT
constexpr DWORD LBS_NOINTEGRALHEIGHT = 0x0100;
constexpr DWORD LBS_DISABLENOSCROLL = 0x1000; ///< the scroll bar's room is always kept
constexpr DWORD LBS_COMBOBOX = 0x8000; ///< a dropped list: the selection follows the mouse, and it takes no focus

constexpr LRESULT LB_ERR = -1;
constexpr LRESULT LB_ERRSPACE = -2;

constexpr UINT LB_ADDSTRING = 0x0180;    ///< lParam: the text; answers the index
constexpr UINT LB_INSERTSTRING = 0x0181; ///< -1 appends
constexpr UINT LB_DELETESTRING = 0x0182;
constexpr UINT LB_RESETCONTENT = 0x0184;
constexpr UINT LB_SETCURSEL = 0x0186; ///< -1 for none
constexpr UINT LB_GETCURSEL = 0x0188;
constexpr UINT LB_GETTEXT = 0x0189; ///< lParam: the std::wstring to fill; answers the length
constexpr UINT LB_GETCOUNT = 0x018B;
constexpr UINT LB_GETTOPINDEX = 0x018E;
constexpr UINT LB_FINDSTRING =
    0x018F; ///< the first item after wParam, going round, that begins with lParam in any case
constexpr UINT LB_SETTOPINDEX = 0x0197;
constexpr UINT LB_SETCOLUMNWIDTH = 0x0195; ///< wParam: pixels
constexpr UINT LB_GETITEMRECT = 0x0198;
constexpr UINT LB_GETITEMDATA = 0x0199;
constexpr UINT LB_SETITEMDATA = 0x019A;
constexpr UINT LB_SETITEMHEIGHT = 0x01A0; ///< lParam: pixels; of all items unless their heights are variable
constexpr UINT LB_GETITEMHEIGHT = 0x01A1;
constexpr UINT LB_FINDSTRINGEXACT = 0x01A2;
constexpr UINT LB_ENABLEITEM = 0x01F0; ///< lParam: whether the user may choose the item; else it is pale
constexpr UINT LB_ITEMFROMPOINT =
    0x01A9; ///< answers the nearest item, with 1 in the high word when lParam is not in it

// By WM_COMMAND, for what the user does
constexpr int LBN_SELCHANGE = 1; ///< from a dropped list: a key has moved the selection
constexpr int LBN_DBLCLK = 2;
constexpr int LBN_CLICKED = 6; ///< only from a dropped list: the button was released over the selected item
