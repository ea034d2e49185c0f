#pragma once

#include "platform/Rect.h"
#include "platform/windows/Messages.h"

#include <functional>
#include <string>

// Windows and their tree. A window belongs to the thread that made it, a child to its parent's thread. Any thread may
// ask about a window; calls that change it run on its thread, and wait for that like SendMessageW. Title bar and frame
// are the desktop's: a window's rectangle holds only its client area, border and scroll bars (ScrollBars.h).
// WindowObject.h binds a window to a C++ object.

constexpr DWORD WS_OVERLAPPED = 0;
constexpr DWORD WS_POPUP = 0x80000000;
constexpr DWORD WS_CHILD = 0x40000000;
constexpr DWORD WS_MINIMIZE = 0x20000000;
constexpr DWORD WS_VISIBLE = 0x10000000;
constexpr DWORD WS_DISABLED = 0x08000000;
constexpr DWORD WS_CLIPSIBLINGS = 0x04000000; ///< always in effect
constexpr DWORD WS_CLIPCHILDREN = 0x02000000;
constexpr DWORD WS_MAXIMIZE = 0x01000000;
constexpr DWORD WS_CAPTION = 0x00C00000;
constexpr DWORD WS_BORDER = 0x00800000; ///< a line of one pixel; a standard control gets WS_EX_CLIENTEDGE for it
constexpr DWORD WS_VSCROLL = 0x00200000;
constexpr DWORD WS_HSCROLL = 0x00100000;
constexpr DWORD WS_SYSMENU = 0x00080000;
constexpr DWORD WS_THICKFRAME = 0x00040000;
constexpr DWORD WS_MINIMIZEBOX = 0x00020000;
constexpr DWORD WS_MAXIMIZEBOX = 0x00010000;
constexpr DWORD WS_GROUP = 0x00020000; ///< in a dialog, begins a group of radio buttons, or ends the one before
constexpr DWORD WS_TABSTOP = 0x00010000;
constexpr DWORD WS_OVERLAPPEDWINDOW = WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_MINIMIZEBOX | WS_MAXIMIZEBOX;

constexpr DWORD WS_EX_DLGMODALFRAME = 0x00000001;
constexpr DWORD WS_EX_TOPMOST = 0x00000008;
constexpr DWORD WS_EX_TRANSPARENT = 0x00000020;   ///< the mouse goes to the window beneath
constexpr DWORD WS_EX_TOOLWINDOW = 0x00000080;    ///< not in the task bar
constexpr DWORD WS_EX_CLIENTEDGE = 0x00000200;    ///< a field's rounded frame of two pixels, which shows the focus
constexpr DWORD WS_EX_CONTROLPARENT = 0x00010000; ///< Tab goes through its children
constexpr DWORD WS_EX_LAYERED = 0x00080000;       ///< gets its pixels from UpdateLayeredWindow
constexpr DWORD WS_EX_AWAITSCLICK = 0x01000000;   ///< where there is a window manager, asks for no keys before
constexpr DWORD WS_EX_NOACTIVATE = 0x08000000;    ///< a menu or a tip: never active, left alone by the window manager
constexpr DWORD WS_EX_MENU = 0x10000000;          ///< desktops may show menus fainter than what drops down from a field

constexpr UINT CS_VREDRAW = 0x0001; ///< always in effect, as is CS_HREDRAW
constexpr UINT CS_HREDRAW = 0x0002;
constexpr UINT CS_DBLCLKS = 0x0008;

/// As a position, the middle of the screen; as a size, three quarters of it.
constexpr int CW_USEDEFAULT = static_cast<int>(0x80000000);

/// As a parent: the window only receives messages.
inline const HWND HWND_MESSAGE = reinterpret_cast<HWND>(-3);

using ATOM = WORD;
using WNDPROC = LRESULT (*)(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

struct WNDCLASSW {
    UINT style;
    WNDPROC lpfnWndProc;
    HCURSOR hCursor;
    HBRUSH hbrBackground;
    const wchar_t* lpszClassName;
};

/// lParam of WM_NCCREATE and WM_CREATE.
struct CREATESTRUCTW {
    void* lpCreateParams;
};

ATOM RegisterClassW(const WNDCLASSW* windowClass);

/// For a child, `menu` is its id. For any other window, `parent` names its owner.
HWND CreateWindowExW(DWORD exStyle, const wchar_t* className, const wchar_t* text, DWORD style, int x, int y, int width,
                     int height, HWND parent, HMENU menu, HINSTANCE instance, void* parameter);

/// With its children and the windows it owns. Only the window's own thread may do this.
BOOL DestroyWindow(HWND window);

LRESULT DefWindowProcW(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

BOOL IsWindow(HWND window);
BOOL IsWindowVisible(HWND window);
BOOL IsWindowEnabled(HWND window);
BOOL IsIconic(HWND window);
BOOL IsZoomed(HWND window);
BOOL IsChild(HWND parent, HWND descendant);
DWORD GetWindowThreadProcessId(HWND window, DWORD* processId);

constexpr UINT GW_HWNDNEXT = 2;
constexpr UINT GW_OWNER = 4;
constexpr UINT GW_CHILD = 5;
constexpr UINT GA_ROOT = 2;

/// A child's parent, a pop-up's owner.
HWND GetParent(HWND window);
HWND GetWindow(HWND window, UINT relation);
HWND GetAncestor(HWND window, UINT relation);

HWND WindowFromPoint(POINT screenPoint);
std::wstring GetClassNameW(HWND window);

/// Visits the top-level windows of this process, the uppermost first, while the visitor returns true.
BOOL EnumWindows(const std::function<bool(HWND)>& visit);

/// Moves a child into another window of its thread, above its new siblings. Returns the parent before.
HWND SetParent(HWND child, HWND parent);

constexpr int GWLP_ID = -12;
constexpr int GWL_STYLE = -16;
constexpr int GWL_EXSTYLE = -20;
constexpr int GWLP_USERDATA = -21;

LONG_PTR GetWindowLongPtrW(HWND window, int index);
LONG_PTR SetWindowLongPtrW(HWND window, int index, LONG_PTR value);

BOOL SetWindowTextW(HWND window, const wchar_t* text);
std::wstring GetWindowTextW(HWND window);

/// TRUE when the window was disabled before.
BOOL EnableWindow(HWND window, BOOL enable);

BOOL GetClientRect(HWND window, RECT* rect);
BOOL GetWindowRect(HWND window, RECT* screenRect);
BOOL ClientToScreen(HWND window, POINT* point);
BOOL ScreenToClient(HWND window, POINT* point);

/// From one window's client coordinates to another's; null is the screen.
BOOL MapWindowPoints(HWND from, HWND to, POINT* points, UINT count);
BOOL MapWindowRect(HWND from, HWND to, RECT* rect);

constexpr int SW_HIDE = 0;
constexpr int SW_SHOWNORMAL = 1;
constexpr int SW_SHOWMAXIMIZED = 3;
constexpr int SW_SHOWNOACTIVATE = 4;
constexpr int SW_SHOW = 5;
constexpr int SW_MINIMIZE = 6;
constexpr int SW_SHOWMINNOACTIVE = 7;
constexpr int SW_SHOWNA = 8;
constexpr int SW_RESTORE = 9;
constexpr int SW_SHOWDEFAULT = 10;

/// TRUE when the window was visible before.
BOOL ShowWindow(HWND window, int command);

constexpr UINT SWP_NOSIZE = 0x0001;
constexpr UINT SWP_NOMOVE = 0x0002;
constexpr UINT SWP_NOZORDER = 0x0004;
constexpr UINT SWP_NOACTIVATE = 0x0010;
constexpr UINT SWP_SHOWWINDOW = 0x0040;
constexpr UINT SWP_HIDEWINDOW = 0x0080;

inline const HWND HWND_TOP = nullptr;
inline const HWND HWND_BOTTOM = reinterpret_cast<HWND>(1);
inline const HWND HWND_TOPMOST = reinterpret_cast<HWND>(-1);

BOOL SetWindowPos(HWND window, HWND insertAfter, int x, int y, int width, int height, UINT flags);

/// What has moved or was uncovered is always invalidated.
BOOL MoveWindow(HWND window, int x, int y, int width, int height, BOOL repaint);

// Painting. Device contexts of a window are for its own thread only.

struct PAINTSTRUCT {
    HDC hdc;
    BOOL fErase; ///< the background was to be erased, and WM_ERASEBKGND did not do it
    RECT rcPaint;
};

/// The context is clipped to the update area, which becomes empty.
HDC BeginPaint(HWND window, PAINTSTRUCT* paint);
BOOL EndPaint(HWND window, const PAINTSTRUCT* paint);

/// What is drawn shows at ReleaseDC. For a null window the context only serves measuring and making compatible ones.
HDC GetDC(HWND window);
int ReleaseDC(HWND window, HDC dc);

/// Like GetDC, but with border and scroll bars, and counting from the window's top left corner.
HDC GetWindowDC(HWND window);

/// Shows at once what has been drawn so far through contexts from GetDC. Waiting for a message does the same.
void FlushWindow(HWND window);

/// A null rectangle means the whole window. Invalidating never waits for the window's thread.
BOOL InvalidateRect(HWND window, const RECT* rect, BOOL erase);
BOOL ValidateRect(HWND window, const RECT* rect);

/// Paints and shows the update areas of the window and its children before it returns.
BOOL UpdateWindow(HWND window);

constexpr UINT RDW_INVALIDATE = 0x0001;
constexpr UINT RDW_INTERNALPAINT = 0x0002;
constexpr UINT RDW_ERASE = 0x0004;
constexpr UINT RDW_NOERASE = 0x0020;
constexpr UINT RDW_NOCHILDREN = 0x0040;
constexpr UINT RDW_ALLCHILDREN = 0x0080;
constexpr UINT RDW_UPDATENOW = 0x0100;
constexpr UINT RDW_FRAME = 0x0400; ///< also border and scroll bars

/// The region must be null.
BOOL RedrawWindow(HWND window, const RECT* rect, HRGN region, UINT flags);

/// Gives a layered top-level window its size and pixels: the source's 32-bit bitmap with premultiplied alpha, from its
/// top left corner. A null position keeps the window where it is.
BOOL UpdateLayeredWindow(HWND window, const POINT* position, SIZE size, HDC source, BYTE opacity = 255);
