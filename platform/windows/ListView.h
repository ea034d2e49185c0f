#pragma once

#include "platform/drawing/ImageList.h"
#include "platform/windows/Controls.h"

#include <string>

/// One column of rows as wide as the control, without a header: a check box, a picture and a text that can be edited
/// in place. One row may be selected. Indexes go in wParam.
constexpr const wchar_t* WC_LISTVIEW = L"SysListView32";

constexpr DWORD LVS_EDITLABELS = 0x0200; ///< F2 edits the selected row too
constexpr DWORD LVS_EX_CHECKBOXES = 0x0004;

constexpr UINT LVIF_TEXT = 0x01;
constexpr UINT LVIF_IMAGE = 0x02;
constexpr UINT LVIF_PARAM = 0x04;
constexpr UINT LVIF_STATE = 0x08;

constexpr UINT LVIS_SELECTED = 0x0002;
constexpr UINT LVIS_STATEIMAGEMASK = 0xF000; ///< holds INDEXTOSTATEIMAGEMASK of 1 for unchecked, 2 for checked

struct LVITEMW {
    UINT mask = 0;
    int iItem = 0;
    UINT state = 0;
    UINT stateMask = 0;
    std::wstring text;
    int iImage = -1;
    LPARAM lParam = 0;
};

// lParam: a LVITEMW
constexpr UINT LVM_GETITEM = 0x104B; ///< fills it whatever its mask
constexpr UINT LVM_SETITEM = 0x104C;
constexpr UINT LVM_INSERTITEM = 0x104D; ///< answers the index

constexpr UINT LVM_SETIMAGELIST = 0x1003; ///< lParam: the list, which stays the caller's, or null; answers the former
constexpr UINT LVM_GETITEMCOUNT = 0x1004;
constexpr UINT LVM_HITTEST = 0x1012;                  ///< lParam: a LVHITTESTINFO; answers the row or -1
constexpr UINT LVM_SETEXTENDEDLISTVIEWSTYLE = 0x1036; ///< lParam: LVS_EX_ bits
constexpr UINT LVM_EDITLABELW = 0x1076;               ///< answers the edit control

constexpr WPARAM LVSIL_SMALL = 1;

constexpr UINT LVHT_NOWHERE = 0x01;
constexpr UINT LVHT_ONITEMICON = 0x02;
constexpr UINT LVHT_ONITEMLABEL = 0x04;
constexpr UINT LVHT_ONITEMSTATEICON = 0x08;
constexpr UINT LVHT_ONITEM = LVHT_ONITEMICON | LVHT_ONITEMLABEL | LVHT_ONITEMSTATEICON;

struct LVHITTESTINFO {
    POINT pt;
    UINT flags;
    int iItem;
};

/// By WM_NOTIFY, like NM_CLICK: a row's selection or check mark has changed.
constexpr UINT LVN_ITEMCHANGED = -101u;

struct NMLISTVIEW {
    NMHDR hdr;
    int iItem;
    UINT uNewState;
    UINT uOldState;
};

/// The item has no LVIF_TEXT when the editing was cancelled. An answer other than 0 gives the row the new text.
constexpr UINT LVN_ENDLABELEDITW = -176u;

struct NMLVDISPINFOW {
    NMHDR hdr;
    LVITEMW item;
};

bool ListView_GetCheckState(HWND list, int row);
void ListView_SetCheckState(HWND list, int row, bool checked);
