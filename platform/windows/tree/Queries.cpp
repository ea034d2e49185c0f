#include "platform/system/Errors.h"
#include "platform/windows/tree/Painting.h"
#include "platform/windows/tree/Window.h"

#include <unistd.h>

using namespace Platform;

namespace {

HWND HandleOf(const Window* window) {
    return window ? window->handle : nullptr;
}

HWND NextSibling(const Window& window) {
    const auto next = std::ranges::find(Siblings(window), &window) + 1;
    return next == Siblings(window).end() ? nullptr : (*next)->handle;
}

LONG_PTR ReadLong(const Window& window, int index) {
    switch (index) {
    case GWLP_ID: return window.id;
    case GWL_STYLE: return window.style;
    case GWL_EXSTYLE: return window.exStyle;
    case GWLP_USERDATA: return window.userData;
    default: return Fail(ERROR_INVALID_PARAMETER);
    }
}

/// The styles that tell of the window's state and place in the tree have calls of their own.
void WriteStyle(Window& window, DWORD style) {
    constexpr DWORD kKept = WS_CHILD | WS_VISIBLE | kShowStateBits;
    window.style = (window.style & kKept) | (style & ~kKept);
}

void WriteLong(Window& window, int index, LONG_PTR value) {
    const RECT client = window.ClientRect();
    switch (index) {
    case GWLP_ID: window.id = value; break;
    case GWL_STYLE: WriteStyle(window, static_cast<DWORD>(value)); break;
    case GWL_EXSTYLE: window.exStyle = static_cast<DWORD>(value); break;
    case GWLP_USERDATA: window.userData = value; break;
    }
    if (window.ClientRect() != client)
        Expose(window);
    TellDisplay(window);
}

BOOL Shift(HWND handle, POINT* point, int direction) {
    return ChangeWindow(handle, [&](const Window& window) {
        const POINT origin = ScreenOrigin(window);
        *point = {point->x + direction * origin.x, point->y + direction * origin.y};
    });
}

} // namespace

BOOL IsWindow(HWND window) {
    const Lock lock = LockScheduler();
    return LookUp(window) != nullptr;
}

BOOL IsWindowVisible(HWND window) {
    return AskWindow(window, IsVisibleWithAncestors);
}

BOOL IsWindowEnabled(HWND handle) {
    return AskWindow(handle, [](const Window& window) { return window.IsEnabled(); });
}

BOOL IsIconic(HWND window) {
    return (GetWindowLongPtrW(window, GWL_STYLE) & WS_MINIMIZE) != 0;
}

BOOL IsZoomed(HWND window) {
    return (GetWindowLongPtrW(window, GWL_STYLE) & kShowStateBits) == WS_MAXIMIZE;
}

BOOL IsChild(HWND parent, HWND descendant) {
    return AskWindow(descendant, [&](const Window& window) { return IsWithin(window.parent, LookUp(parent)); });
}

DWORD GetWindowThreadProcessId(HWND handle, DWORD* processId) {
    const DWORD threadId = AskWindow(handle, [](const Window& window) { return window.queue->waiter.id; });
    if (threadId && processId)
        *processId = getpid();
    return threadId;
}

HWND GetParent(HWND handle) {
    return AskWindow(handle, [](const Window& window) {
        return HandleOf(window.style & WS_POPUP ? LookUp(window.owner) : window.parent);
    });
}

HWND GetWindow(HWND handle, UINT relation) {
    return AskWindow(handle, [&](const Window& window) -> HWND {
        switch (relation) {
        case GW_HWNDNEXT: return NextSibling(window);
        case GW_OWNER: return HandleOf(LookUp(window.owner));
        case GW_CHILD: return window.children.empty() ? nullptr : window.children.front()->handle;
        default: return nullptr;
        }
    });
}

HWND GetAncestor(HWND handle, UINT relation) {
    return AskWindow(handle, [&](Window& window) { return relation == GA_ROOT ? RootOf(window).handle : nullptr; });
}

HWND WindowFromPoint(POINT screenPoint) {
    const Lock lock = LockScheduler();
    Window* root = TopLevelAt(screenPoint);
    return root ? DescendantAt(*root, screenPoint)->handle : nullptr;
}

std::wstring GetClassNameW(HWND handle) {
    return AskWindow(handle, [](const Window& window) { return window.windowClass->name; });
}

BOOL EnumWindows(const std::function<bool(HWND)>& visit) {
    Lock lock = LockScheduler();
    std::vector<HWND> handles = HandlesOf(Screen().windows);
    std::erase_if(handles, [](HWND handle) { return LookUp(handle)->messageOnly; });
    lock.unlock();
    return std::ranges::all_of(handles, visit);
}

LONG_PTR GetWindowLongPtrW(HWND handle, int index) {
    return AskWindow(handle, [&](const Window& window) { return ReadLong(window, index); });
}

LONG_PTR SetWindowLongPtrW(HWND handle, int index, LONG_PTR value) {
    return AskWindow(handle, [&](Window& window) {
        const LONG_PTR before = ReadLong(window, index);
        WriteLong(window, index, value);
        return before;
    });
}

BOOL SetWindowTextW(HWND window, const wchar_t* text) {
    return SendMessageW(window, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(text)) != 0;
}

std::wstring GetWindowTextW(HWND handle) {
    return AskWindow(handle, [](const Window& window) { return window.text; });
}

BOOL GetClientRect(HWND handle, RECT* rect) {
    *rect = {};
    return ChangeWindow(handle, [&](const Window& window) { *rect = window.ClientRect(); });
}

BOOL GetWindowRect(HWND handle, RECT* screenRect) {
    *screenRect = {};
    return ChangeWindow(handle, [&](const Window& window) {
        const POINT origin = window.parent ? ScreenOrigin(*window.parent) : POINT{};
        *screenRect = window.GivenRect();
        OffsetRect(screenRect, origin.x, origin.y);
    });
}

BOOL ClientToScreen(HWND window, POINT* point) {
    return Shift(window, point, 1);
}

BOOL ScreenToClient(HWND window, POINT* point) {
    return Shift(window, point, -1);
}

BOOL MapWindowPoints(HWND from, HWND to, POINT* points, UINT count) {
    POINT shift{};
    if ((from && !ClientToScreen(from, &shift)) || (to && !ScreenToClient(to, &shift)))
        return FALSE;
    for (POINT& point : std::span(points, count))
        point = {point.x + shift.x, point.y + shift.y};
    return TRUE;
}

BOOL MapWindowRect(HWND from, HWND to, RECT* rect) {
    POINT shift{};
    const BOOL mapped = MapWindowPoints(from, to, &shift, 1);
    OffsetRect(rect, shift.x, shift.y);
    return mapped;
}
