#pragma once

#include "platform/Types.h"

// What the standard controls share, and the two simplest of them; each other control has a header of its own. They are
// window classes that always exist. They take WM_SETFONT, start with the message font, and have Skin.h's colours.
// A control tells its parent of events by WM_COMMAND (wParam: id and event; lParam: its handle) or by WM_NOTIFY.

/// lParam of WM_NOTIFY points to this, or to a structure that begins with it.
struct NMHDR {
    HWND hwndFrom;
    UINT_PTR idFrom;
    UINT code;
};

constexpr UINT NM_CLICK = -2u; ///< GetMessagePos tells where; an answer other than 0 cancels the click's effect
constexpr UINT NM_DBLCLK = -3u;
constexpr UINT NM_SETFOCUS = -7u;
constexpr UINT NM_KILLFOCUS = -8u;
constexpr UINT NM_CUSTOMDRAW = -12u;

// Sent by a control to its parent, with its context and its handle. The answer is the brush for its background, and
// the context's text colour may be changed.
constexpr UINT WM_CTLCOLORBTN = 0x0135;
constexpr UINT WM_CTLCOLORSTATIC = 0x0138;

// Owner-drawn controls ask their parent.
constexpr UINT WM_DRAWITEM = 0x002B;
constexpr UINT WM_MEASUREITEM = 0x002C;

constexpr UINT ODS_SELECTED = 0x0001; ///< of a button: pressed
constexpr UINT ODS_DISABLED = 0x0004;
constexpr UINT ODS_FOCUS = 0x0010;
constexpr UINT ODS_HOTLIGHT = 0x0040;
constexpr UINT ODS_COMBOBOXEDIT = 0x1000; ///< in a combo box's closed field

struct DRAWITEMSTRUCT {
    UINT CtlID;
    UINT itemID; ///< -1 in the field of a combo box without a selection
    UINT itemState;
    HWND hwndItem;
    HDC hDC;
    RECT rcItem;
    UINT_PTR itemData;
};

struct MEASUREITEMSTRUCT {
    UINT CtlID;
    UINT itemID;
    UINT itemHeight;
    UINT_PTR itemData;
};

/// Push buttons, check boxes, radio buttons and group boxes. The "auto" kinds change their check mark themselves.
constexpr const wchar_t* WC_BUTTON = L"Button";
constexpr DWORD BS_PUSHBUTTON = 0;
constexpr DWORD BS_DEFPUSHBUTTON = 1;
constexpr DWORD BS_CHECKBOX = 2;
constexpr DWORD BS_AUTOCHECKBOX = 3;
constexpr DWORD BS_RADIOBUTTON = 4;
constexpr DWORD BS_GROUPBOX = 7;
constexpr DWORD BS_AUTORADIOBUTTON = 9; ///< unchecks the others of its WS_GROUP
constexpr DWORD BS_OWNERDRAW = 11;
constexpr DWORD BS_TYPEMASK = 0x000F;
constexpr DWORD BS_RIGHTBUTTON = 0x0020; ///< a push button's icon stands after its text
constexpr DWORD BS_MULTILINE = 0x2000;
constexpr DWORD BS_NOTIFY = 0x4000; ///< a double click clicks only once

constexpr UINT BM_GETCHECK = 0x00F0;
constexpr UINT BM_SETCHECK = 0x00F1;
constexpr UINT BM_CLICK = 0x00F5;
constexpr UINT BM_SETIMAGE = 0x00F7; ///< lParam: an icon to stand before a push button's text; it stays the caller's
constexpr int BN_CLICKED = 0;

constexpr UINT BST_UNCHECKED = 0;
constexpr UINT BST_CHECKED = 1;
constexpr UINT BST_INDETERMINATE = 2;

/// Text wrapped at words, a picture or a line, on its parent's background. Without SS_NOTIFY the mouse passes through.
constexpr const wchar_t* WC_STATIC = L"Static";
constexpr DWORD SS_LEFT = 0;
constexpr DWORD SS_CENTER = 1;
constexpr DWORD SS_RIGHT = 2;
constexpr DWORD SS_ICON = 3; ///< a text such as L"#32516" names one of the message boxes' icons
constexpr DWORD SS_OWNERDRAW = 0x0D;
constexpr DWORD SS_BITMAP = 0x0E;
constexpr DWORD SS_ETCHEDHORZ = 0x10;
constexpr DWORD SS_TYPEMASK = 0x1F;
constexpr DWORD SS_NOPREFIX = 0x80;
constexpr DWORD SS_NOTIFY = 0x0100;
constexpr DWORD SS_CENTERIMAGE = 0x0200; ///< a picture in the middle; a text on one line at half height
constexpr DWORD SS_ENDELLIPSIS = 0x4000; ///< on one line

/// lParam: the icon or the bitmap, as the style says. It stays the caller's; the answer is the one before.
constexpr UINT STM_SETIMAGE = 0x0172;
constexpr int STN_CLICKED = 0;

/// An item's state in a tree or list view, for the picture of that number.
constexpr UINT INDEXTOSTATEIMAGEMASK(UINT index) {
    return index << 12;
}
