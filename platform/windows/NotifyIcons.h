#pragma once

#include "platform/drawing/Icons.h"
#include "platform/windows/MessageCodes.h"

#include <string>

// Icons in the desktop's tray. An icon is known by its window and an id, and is used on that window's thread. What
// happens to it is posted to the window as its callback message, with the id as wParam and as lParam WM_LBUTTONDOWN,
// WM_LBUTTONDBLCLK, WM_CONTEXTMENU or one of the events below. A disabled window gets no clicks.

constexpr UINT NIN_BALLOONHIDE = WM_USER + 3; ///< the balloon has gone with its icon, or for another one
constexpr UINT NIN_BALLOONTIMEOUT = WM_USER + 4;
constexpr UINT NIN_BALLOONUSERCLICK = WM_USER + 5;
constexpr UINT NIN_BALLOONCLOSED = WM_USER + 15; ///< by the user, by its cross
constexpr UINT NIN_DOCKINGCHANGE = WM_USER + 16; ///< IsNotifyIconDocked has another answer

constexpr DWORD NIM_ADD = 0;
constexpr DWORD NIM_MODIFY = 1;
constexpr DWORD NIM_DELETE = 2;

// Which members count
constexpr UINT NIF_MESSAGE = 0x01;
constexpr UINT NIF_ICON = 0x02;
constexpr UINT NIF_TIP = 0x04;
constexpr UINT NIF_INFO = 0x10; ///< shows a balloon in a corner of the screen, also where there is no tray

struct NOTIFYICONDATAW {
    HWND hWnd = nullptr;
    UINT uID = 0;
    UINT uFlags = 0;
    UINT uCallbackMessage = 0;
    HICON hIcon = nullptr;
    std::wstring szTip;
    std::wstring szInfo;
    std::wstring szInfoTitle;
    UINT uTimeout = 0; ///< of the balloon, in milliseconds
};

/// FALSE for adding an icon that exists or has no window, and for changing or deleting one that does not exist. Delete
/// an icon before its window goes. An icon that is added where there is no tray appears when one does.
BOOL Shell_NotifyIconW(DWORD action, const NOTIFYICONDATAW* data);

/// Whether a tray shows the icon now. Never without a display.
bool IsNotifyIconDocked(HWND window, UINT id);
