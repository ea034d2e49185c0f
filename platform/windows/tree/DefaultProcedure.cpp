#include "platform/drawing/Drawing.h"
#include "platform/drawing/Internal.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Input.h"
#include "platform/windows/Swipe.h"
#include "platform/windows/WindowIcons.h"
#include "platform/windows/tree/NonClient.h"
#include "platform/windows/tree/Window.h"

using namespace Platform;

namespace {

/// lParam of a WM_CONTEXTMENU that the keyboard has asked for.
constexpr LPARAM kNoPoint = -1;

const WindowClass* ClassOf(HWND handle) {
    return AskWindow(handle, [](const Window& window) { return window.windowClass; });
}

LRESULT AskParent(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    const HWND parent =
        AskWindow(handle, [](const Window& window) { return window.parent ? window.parent->handle : nullptr; });
    return CallProcedure(parent, message, wParam, lParam);
}

bool SetText(HWND handle, const wchar_t* text) {
    return ChangeWindow(handle, [&](Window& window) {
        window.text = text ? text : L"";
        TellDisplay(window);
    });
}

void SetIcon(HWND handle, HICON icon) {
    auto picture = FindIconPicture(icon);
    ChangeWindow(handle, [&](Window& window) {
        window.frame.icon = std::move(picture);
        TellDisplay(window);
    });
}

void PaintNothing(HWND window) {
    PAINTSTRUCT paint;
    BeginPaint(window, &paint);
    EndPaint(window, &paint);
}

bool EraseBackground(HWND window, HDC dc) {
    const WindowClass* windowClass = ClassOf(window);
    RECT client;
    return GetClientRect(window, &client) && windowClass->background && FillRect(dc, &client, windowClass->background);
}

bool SetClassCursor(HWND window, WPARAM wParam, LPARAM lParam) {
    if (AskParent(window, WM_SETCURSOR, wParam, lParam))
        return true;
    const WindowClass* windowClass = ClassOf(window);
    if (LOWORD(lParam) != HTCLIENT)
        SetCursor(LoadCursorW(nullptr, LOWORD(lParam) == HTBOTTOMRIGHT ? IDC_SIZENWSE : IDC_ARROW));
    else if (reinterpret_cast<HWND>(wParam) == window && windowClass && windowClass->cursor)
        SetCursor(windowClass->cursor);
    return false;
}

void RequestContextMenu(HWND window, POINT point) {
    ClientToScreen(window, &point);
    CallProcedure(window, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(window), MAKELPARAM(point.x, point.y));
}

void OnKey(HWND window, UINT message, WPARAM key) {
    if (message == WM_KEYUP && key == VK_APPS)
        CallProcedure(window, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(window), kNoPoint);
    else if (message == WM_SYSKEYDOWN && key == VK_F4)
        ReportCloseRequest(GetAncestor(window, GA_ROOT));
}

void CancelMode(HWND window) {
    if (GetCapture() == window)
        ReleaseCapture();
}

void RunSystemCommand(HWND window, WPARAM command) {
    if (command == SC_CLOSE)
        CallProcedure(window, WM_CLOSE);
    else if (command == SC_RESTORE || (command == SC_MINIMIZE && !IsIconic(window)))
        ShowWindow(window, command == SC_RESTORE ? SW_RESTORE : SW_MINIMIZE);
}

/// Painting waits for the message loop anyway, so switching it off needs no work.
void SetRedraw(HWND window, bool on) {
    if (on)
        RedrawWindow(window, nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
}

} // namespace

LRESULT DefWindowProcW(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_NCCREATE: return TRUE;
    case WM_SETTEXT: return SetText(window, reinterpret_cast<const wchar_t*>(lParam));
    case WM_ERASEBKGND: return EraseBackground(window, reinterpret_cast<HDC>(wParam));
    case WM_SETCURSOR: return SetClassCursor(window, wParam, lParam);
    case WM_MOUSEACTIVATE: return std::max(AskParent(window, message, wParam, lParam), MA_ACTIVATE);
    case WM_MOUSEWHEEL:
    case WM_SWIPE:
    case WM_CONTEXTMENU: return AskParent(window, message, wParam, lParam);
    case WM_NCHITTEST: return HitTestFrame(window, PointFromLParam(lParam));
    case WM_NCPAINT: PaintFrame(window); break;
    case WM_NCLBUTTONDOWN: PressFrame(window, static_cast<int>(wParam), PointFromLParam(lParam)); break;
    case WM_NCMOUSEMOVE: DragFrame(window, PointFromLParam(lParam)); break;
    case WM_NCLBUTTONUP: ReleaseFrame(window); break;
    case WM_SETICON: SetIcon(window, reinterpret_cast<HICON>(lParam)); break;
    case WM_SYSCOMMAND: RunSystemCommand(window, wParam); break;
    case WM_SETREDRAW: SetRedraw(window, wParam); break;
    case WM_CLOSE: DestroyWindow(window); break;
    case WM_PAINT: PaintNothing(window); break;
    case WM_CANCELMODE: CancelMode(window); break;
    case WM_RBUTTONUP: RequestContextMenu(window, PointFromLParam(lParam)); break;
    case WM_KEYUP:
    case WM_SYSKEYDOWN: OnKey(window, message, wParam); break;
    }
    return 0;
}
