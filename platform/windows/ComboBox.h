#pragma once

#include "platform/windows/Controls.h"

/// A field with a list that drops down. Its text is the window's text. A height that a field can't have is taken for
/// that of the dropped list, and the field gets its standard height.
constexpr const wchar_t* WC_COMBOBOX = L"ComboBox";

constexpr DWORD CBS_DROPDOWN = 0x0002; ///< the text can be edited
constexpr DWORD CBS_DROPDOWNLIST = 0x0003;
constexpr DWORD CBS_AUTOCOMPLETE = 0x0004; ///< a text, but no number, is completed to the first item that begins so
constexpr DWORD CBS_OWNERDRAWFIXED = 0x0010;
constexpr DWORD CBS_OWNERDRAWVARIABLE = 0x0020;
constexpr DWORD CBS_SORT = 0x0100;
constexpr DWORD CBS_HASSTRINGS = 0x0200; ///< always in effect

constexpr LRESULT CB_ERR = -1;

// Like their namesakes in ListBox.h
constexpr UINT CB_ADDSTRING = 0x0143;
constexpr UINT CB_DELETESTRING = 0x0144;
constexpr UINT CB_GETCOUNT = 0x0146;
constexpr UINT CB_GETCURSEL = 0x0147;
constexpr UINT CB_GETLBTEXT = 0x0148;
constexpr UINT CB_INSERTSTRING = 0x014A;
constexpr UINT CB_RESETCONTENT = 0x014B;
constexpr UINT CB_FINDSTRING = 0x014C;
constexpr UINT CB_SETCURSEL = 0x014E;
constexpr UINT CB_GETITEMDATA = 0x0150;
constexpr UINT CB_SETITEMDATA = 0x0151;
constexpr UINT CB_SETITEMHEIGHT = 0x0153;
constexpr UINT CB_FINDSTRINGEXACT = 0x0158;
constexpr UINT CB_ENABLEITEM = 0x01F1;

constexpr UINT CB_SHOWDROPDOWN = 0x014F;
constexpr UINT CB_GETDROPPEDSTATE = 0x0157;
constexpr UINT CB_SETTOPINDEX = 0x015C;     ///< wParam: the item to begin a dropped list; works from CBN_DROPDOWN on
constexpr UINT CB_GETCOMBOBOXINFO = 0x0164; ///< lParam: the COMBOBOXINFO to fill

struct COMBOBOXINFO {
    RECT rcButton;
    HWND hwndItem; ///< the edit control, if there is one
    HWND hwndList; ///< a list box that lives as long as the combo box
};

// By WM_COMMAND
constexpr int CBN_SELCHANGE = 1;
constexpr int CBN_SETFOCUS = 3;
constexpr int CBN_KILLFOCUS = 4;
constexpr int CBN_EDITCHANGE = 5;
constexpr int CBN_DROPDOWN = 7;
constexpr int CBN_CLOSEUP = 8;
constexpr int CBN_SELENDOK = 9; ///< the user has chosen an item; a dropped list is still open
