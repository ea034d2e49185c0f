#pragma once

#include "platform/drawing/Icons.h"

constexpr UINT MF_STRING = 0x0000;
constexpr UINT MF_GRAYED = 0x0001;
constexpr UINT MF_CHECKED = 0x0008;
constexpr UINT MF_POPUP = 0x0010; ///< the item's id is the handle of its sub-menu, which the menu then owns
constexpr UINT MF_SEPARATOR = 0x0800;
constexpr UINT MF_DEFAULT = 0x1000; ///< bold: what a double click does in place of the menu

constexpr UINT TPM_LEFTALIGN = 0x0000;
constexpr UINT TPM_RECURSE = 0x0001;     ///< always in effect: a menu that opens while another one is open ends that
constexpr UINT TPM_RIGHTBUTTON = 0x0002; ///< always in effect
constexpr UINT TPM_RIGHTALIGN = 0x0008;
constexpr UINT TPM_BOTTOMALIGN = 0x0020;
constexpr UINT TPM_NONOTIFY = 0x0080;
constexpr UINT TPM_RETURNCMD = 0x0100;

/// The window class of an open menu.
constexpr const wchar_t* WC_MENU = L"#32768";

HMENU CreatePopupMenu();
BOOL DestroyMenu(HMENU menu);

/// What follows a tab in the text is shown at the right, as the item's shortcut. "&" marks the letter that chooses the
/// item. The icon, of 16 by 16 pixels, must live as long as the menu.
BOOL AppendMenuW(HMENU menu, UINT flags, UINT_PTR id, const wchar_t* text, HICON icon = nullptr);

/// Shows the menu at a screen point and runs a loop until it closes. With TPM_RETURNCMD the result is the chosen item's
/// id, or 0; otherwise the id is posted as WM_COMMAND to the owner, a window of the calling thread.
BOOL TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int reserved, HWND owner, const RECT* unused);

struct TPMPARAMS {
    UINT cbSize;
    RECT rcExclude;
};

/// The same, but below the excluded screen rectangle, or above it when there is no room. `parameters` may be null.
BOOL TrackPopupMenuEx(HMENU menu, UINT flags, int x, int y, HWND owner, const TPMPARAMS* parameters);
