#pragma once

#include "platform/drawing/ImageList.h"
#include "platform/windows/Controls.h"

#include <string>

/// A tree of texts with pictures. Space on the selected item sends TVN_KEYDOWN, like every key; typing finds an item.
constexpr const wchar_t* WC_TREEVIEW = L"SysTreeView32";

constexpr DWORD TVS_HASBUTTONS = 0x0001;
constexpr DWORD TVS_HASLINES = 0x0002;
constexpr DWORD TVS_LINESATROOT = 0x0004; ///< the items at the root have buttons and lines too
constexpr DWORD TVS_SHOWSELALWAYS = 0x0020;
constexpr DWORD TVS_SINGLEEXPAND = 0x0400; ///< an item that the user clicks opens, and the branch left closes
constexpr DWORD TVS_NOSCROLL = 0x2000;

/// Ctrl and Shift, with a click or with arrows and Space, select several items of one parent; a click beside all items
/// selects none.
constexpr DWORD TVS_MULTISELECT = 0x4000;

/// A number that is never used again; messages refuse that of a deleted item.
using HTREEITEM = struct TreeItemHandle*;

inline const HTREEITEM TVI_ROOT = reinterpret_cast<HTREEITEM>(-0x10000); ///< null means the same
inline const HTREEITEM TVI_FIRST = reinterpret_cast<HTREEITEM>(-0xFFFF);
inline const HTREEITEM TVI_LAST = reinterpret_cast<HTREEITEM>(-0xFFFE);

constexpr UINT TVIF_TEXT = 0x01;
constexpr UINT TVIF_IMAGE = 0x02;
constexpr UINT TVIF_PARAM = 0x04;
constexpr UINT TVIF_STATE = 0x08;
constexpr UINT TVIF_SELECTEDIMAGE = 0x20;
constexpr UINT TVIF_CHILDREN = 0x40;

constexpr UINT TVIS_BOLD = 0x0010;
constexpr UINT TVIS_EXPANDED = 0x0020;
constexpr UINT TVIS_EXPANDEDONCE = 0x0040;
constexpr UINT TVIS_STATEIMAGEMASK = 0xF000; ///< holds INDEXTOSTATEIMAGEMASK of a picture; 0 for none

struct TVITEMW {
    UINT mask = 0;
    HTREEITEM hItem = nullptr;
    UINT state = 0;
    UINT stateMask = 0;
    std::wstring text;
    int iImage = -1;
    int iSelectedImage = -1;
    int cChildren = 0; ///< not 0: it has a button though it has no children yet
    LPARAM lParam = 0;
};

struct TVINSERTSTRUCTW {
    HTREEITEM hParent = TVI_ROOT;
    HTREEITEM hInsertAfter = TVI_LAST;
    TVITEMW item;
};

constexpr UINT TVM_INSERTITEM = 0x1132; ///< lParam: a TVINSERTSTRUCTW; answers the item
constexpr UINT TVM_GETITEM = 0x113E;    ///< lParam: a TVITEMW, which is filled whatever its mask
constexpr UINT TVM_SETITEM = 0x113F;

// lParam: the item
constexpr UINT TVM_DELETEITEM = 0x1101;  ///< TVI_ROOT deletes all
constexpr UINT TVM_EXPAND = 0x1102;      ///< wParam: a TVE_ action
constexpr UINT TVM_GETNEXTITEM = 0x110A; ///< wParam: a TVGN_ relation
constexpr UINT TVM_SELECTITEM = 0x110B;  ///< wParam: TVGN_CARET, or TVGN_FIRSTVISIBLE to scroll it to the top
constexpr UINT TVM_ENSUREVISIBLE = 0x1114;

constexpr UINT TVM_GETITEMRECT = 0x1104; ///< use TreeView_GetItemRect
constexpr UINT TVM_GETCOUNT = 0x1105;
constexpr UINT TVM_GETINDENT = 0x1106;
constexpr UINT TVM_SETIMAGELIST = 0x1109; ///< wParam: which; lParam: the list, which stays the caller's
constexpr UINT TVM_HITTEST = 0x1111;      ///< lParam: a TVHITTESTINFO; answers the item
constexpr UINT TVM_GETTOOLTIPS = 0x1119;  ///< the window that shows the whole text of an item that is cut
constexpr UINT TVM_GETITEMHEIGHT = 0x111C;

constexpr WPARAM TVE_COLLAPSE = 1;
constexpr WPARAM TVE_EXPAND = 2;
constexpr WPARAM TVE_TOGGLE = 3;

constexpr WPARAM TVGN_ROOT = 0;
constexpr WPARAM TVGN_NEXT = 1;
constexpr WPARAM TVGN_PREVIOUS = 2;
constexpr WPARAM TVGN_PARENT = 3;
constexpr WPARAM TVGN_CHILD = 4;
constexpr WPARAM TVGN_FIRSTVISIBLE = 5;
constexpr WPARAM TVGN_NEXTVISIBLE = 6;
constexpr WPARAM TVGN_PREVIOUSVISIBLE = 7;
constexpr WPARAM TVGN_CARET = 9;         ///< the selected item; of several, the one that the keys go on from
constexpr WPARAM TVGN_NEXTSELECTED = 11; ///< in the order in which they were chosen; after null, the first

constexpr WPARAM TVSIL_NORMAL = 0;
constexpr WPARAM TVSIL_STATE = 2; ///< picture 0 is not used; 1, 2 and 3 stand for unchecked, checked and mixed

constexpr UINT TVHT_NOWHERE = 0x01;
constexpr UINT TVHT_ONITEMICON = 0x02;
constexpr UINT TVHT_ONITEMLABEL = 0x04;
constexpr UINT TVHT_ONITEMINDENT = 0x08;
constexpr UINT TVHT_ONITEMBUTTON = 0x10;
constexpr UINT TVHT_ONITEMRIGHT = 0x20;
constexpr UINT TVHT_ONITEMSTATEICON = 0x40;
constexpr UINT TVHT_ONITEM = TVHT_ONITEMICON | TVHT_ONITEMLABEL | TVHT_ONITEMSTATEICON;

struct TVHITTESTINFO {
    POINT pt;
    UINT flags;
    HTREEITEM hItem;
};

/// The right button was pressed, which selects nothing by itself. WM_CONTEXTMENU comes when it is released.
constexpr UINT NM_RCLICK = -5u;

// By WM_NOTIFY with a NMTREEVIEWW, besides NM_CLICK, NM_DBLCLK, NM_SETFOCUS and NM_KILLFOCUS. An answer other than 0
// refuses what is about to happen. TVM_EXPAND notifies only for an item without TVIS_EXPANDEDONCE.
constexpr UINT TVN_SINGLEEXPAND = -415u;
constexpr UINT TVN_SELCHANGING = -450u;
constexpr UINT TVN_SELCHANGED = -451u;
constexpr UINT TVN_ITEMEXPANDING = -454u;
constexpr UINT TVN_ITEMEXPANDED = -455u;

// The user drags the selected items about the tree. All three have the item under the pointer as `itemNew`, which is
// empty below the last one.
constexpr UINT TVN_BEGINDRAG = -456u; ///< only with an answer other than 0 does the drag go on
constexpr UINT TVN_DRAGOVER = -460u;  ///< an answer other than 0 accepts a drop there
constexpr UINT TVN_ENDDRAG = -461u;   ///< the action is TRUE when they were dropped where that was accepted

struct NMTREEVIEWW {
    NMHDR hdr;
    UINT action; ///< TVE_EXPAND or TVE_COLLAPSE
    TVITEMW itemOld;
    TVITEMW itemNew;
};

/// With a NMTVKEYDOWN; an answer other than 0 swallows the key.
constexpr UINT TVN_KEYDOWN = -412u;

struct NMTVKEYDOWN {
    NMHDR hdr;
    WORD wVKey;
};

// NM_CUSTOMDRAW comes with a NMTVCUSTOMDRAW: first for the whole tree, then as the answers ask. After an item is
// painted the context has its font, opaque text, and the tree's background as its brush. The text stands 2 pixels from
// the left and 1 from the top of the item's text rectangle.
constexpr DWORD CDDS_PREPAINT = 0x00000001;
constexpr DWORD CDDS_ITEMPREPAINT = 0x00010001;
constexpr DWORD CDDS_ITEMPOSTPAINT = 0x00010002;

constexpr LRESULT CDRF_DODEFAULT = 0x00;
constexpr LRESULT CDRF_NEWFONT = 0x02; ///< always in effect: the item is drawn with the context's font
constexpr LRESULT CDRF_NOTIFYPOSTPAINT = 0x10;
constexpr LRESULT CDRF_NOTIFYITEMDRAW = 0x20;

struct NMCUSTOMDRAW {
    NMHDR hdr;
    DWORD dwDrawStage;
    HDC hdc;
    RECT rc;
    UINT_PTR dwItemSpec; ///< the item
    LPARAM lItemlParam;
};

struct NMTVCUSTOMDRAW {
    NMCUSTOMDRAW nmcd;
    COLORREF clrText;
    COLORREF clrTextBk;
};

HTREEITEM TreeView_InsertItem(HWND tree, const TVINSERTSTRUCTW& insertion);

/// Right before a sibling, under the same parent.
HTREEITEM TreeView_InsertItemBefore(HWND tree, HTREEITEM sibling, const TVITEMW& item);
HTREEITEM TreeView_GetNextItem(HWND tree, HTREEITEM item, WPARAM relation);

/// With a null hItem when there is no such item.
TVITEMW TreeView_GetItem(HWND tree, HTREEITEM item);

/// Of the item's row or only of its text, in the client area; FALSE for an item in a closed branch.
BOOL TreeView_GetItemRect(HWND tree, HTREEITEM item, RECT* rect, BOOL textOnly);
