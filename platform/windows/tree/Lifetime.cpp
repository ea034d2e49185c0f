#include "platform/sync/Visit.h"
#include "platform/system/Errors.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/controls/ControlClasses.h"
#include "platform/windows/tree/Focus.h"
#include "platform/windows/tree/Painting.h"
#include "platform/windows/tree/Placement.h"

#include <cassert>
#include <cwchar>
#include <list>

using namespace Platform;

namespace {

constexpr ATOM kFirstAtom = 0xC000;

std::list<WindowClass>& Classes() {
    static auto& classes = *new std::list<WindowClass>(ControlClasses());
    return classes;
}

const WindowClass* FindClass(const wchar_t* name) {
    for (const WindowClass& windowClass : Classes())
        if (name && wcscasecmp(windowClass.name.c_str(), name) == 0)
            return &windowClass;
    return nullptr;
}

/// Only windows with a frame get default places, so that a hidden helper window does not wake the display.
RECT InitialRect(DWORD style, int x, int y, int width, int height) {
    const bool framed = (style & WS_CAPTION) && !(style & WS_CHILD);
    SIZE size{width, height};
    if (width == CW_USEDEFAULT)
        size = framed ? SIZE{GetSystemMetrics(SM_CXSCREEN) * 3 / 4, GetSystemMetrics(SM_CYSCREEN) * 3 / 4} : SIZE{};
    if (x != CW_USEDEFAULT)
        return MakeRect({x, y}, size);
    return framed ? CentredRect(size, nullptr) : MakeRect({}, size);
}

/// False, with the last error set, when the window cannot have that relative.
bool Relate(Window& window, HWND relative) {
    window.messageOnly = relative == HWND_MESSAGE;
    if (window.messageOnly || (!relative && !(window.style & WS_CHILD)))
        return true;
    Window* other = Require(relative);
    if (!other || other->beingDestroyed)
        return Fail(ERROR_INVALID_WINDOW_HANDLE);
    if (!(window.style & WS_CHILD)) {
        const Window& owner = RootOf(*other);
        window.owner = owner.handle;
        window.exStyle |= owner.exStyle & WS_EX_TOPMOST; // or it would lie below
        return true;
    }
    window.parent = other;
    assert(other->queue == window.queue && "a child window lives on its parent's thread");
    return true;
}

HWND Register(std::unique_ptr<Window> window, const wchar_t* className, HWND relative) {
    const Lock lock = LockScheduler();
    window->windowClass = FindClass(className);
    window->queue = &CurrentQueue();
    if (!(window->windowClass ? Relate(*window, relative) : Fail(ERROR_INVALID_PARAMETER)))
        return nullptr;
    window->procedure = window->windowClass->procedure;
    window->guest = GuestCode::GetRunning();
    CurrentWaiter().tracked = true;
    return AddWindow(std::move(window)).handle;
}

bool SendCreation(HWND window, void* parameter) {
    CREATESTRUCTW creation{parameter};
    const auto address = reinterpret_cast<LPARAM>(&creation);
    try {
        return CallProcedure(window, WM_NCCREATE, 0, address) && CallProcedure(window, WM_CREATE, 0, address) != -1;
    } catch (...) {
        DestroyWindow(window);
        throw;
    }
}

std::vector<HWND> ChildrenOf(HWND handle) {
    return AskWindow(handle, [](const Window& window) { return HandlesOf(window.children); });
}

void DestroyOwnedWindows(HWND owner) {
    Lock lock = LockScheduler();
    std::vector<HWND> owned = TopLevelWindowsOf(CurrentQueue());
    std::erase_if(owned, [&](HWND handle) { return LookUp(handle)->owner != owner; });
    lock.unlock();
    std::ranges::for_each(owned, DestroyWindow);
}

/// The program's, while a guest's code runs: whoever has called that goes on with the window.
bool IsMainWindowOfCaller(HWND handle) {
    return GuestCode::GetRunning() &&
           AskWindow(handle, [](Window& window) { return !window.guest && !window.parent && !window.owner; });
}

/// False when that has been done before.
bool MarkForDestruction(HWND handle) {
    return AskWindow(handle, [](Window& window) { return !std::exchange(window.beingDestroyed, true); });
}

void SendDestroy(HWND window) {
    CallProcedure(window, WM_DESTROY);
    for (const HWND child : ChildrenOf(window))
        if (MarkForDestruction(child))
            SendDestroy(child);
}

void Remove(HWND handle) {
    std::ranges::for_each(ChildrenOf(handle), Remove);
    CallProcedure(handle, WM_NCDESTROY);
    const auto removed = AskWindow(handle, RemoveWindowTree);
}

} // namespace

ATOM RegisterClassW(const WNDCLASSW* windowClass) {
    const Lock lock = LockScheduler();
    if (!windowClass->lpszClassName || !windowClass->lpfnWndProc)
        return Fail(ERROR_INVALID_PARAMETER);
    if (FindClass(windowClass->lpszClassName))
        return Fail(ERROR_ALREADY_EXISTS);
    Classes().push_back({windowClass->lpszClassName, windowClass->style, windowClass->lpfnWndProc, windowClass->hCursor,
                         windowClass->hbrBackground});
    return static_cast<ATOM>(kFirstAtom + Classes().size());
}

HWND CreateWindowExW(DWORD exStyle, const wchar_t* className, const wchar_t* text, DWORD style, int x, int y, int width,
                     int height, HWND parent, HMENU menu, HINSTANCE, void* parameter) {
    auto window = std::make_unique<Window>();
    window->style = style & ~(WS_VISIBLE | kShowStateBits);
    window->exStyle = exStyle;
    window->text = text ? text : L"";
    window->rect = InitialRect(style, x, y, width, height);
    window->id = style & WS_CHILD ? reinterpret_cast<LONG_PTR>(menu) : 0;

    const HWND handle = Register(std::move(window), className, parent);
    if (!handle)
        return nullptr;
    if (!SendCreation(handle, parameter)) {
        DestroyWindow(handle);
        return nullptr;
    }
    SendSize(handle);
    if (style & WS_VISIBLE)
        ShowWindow(handle, style & WS_MINIMIZE ? SW_MINIMIZE : style & WS_MAXIMIZE ? SW_SHOWMAXIMIZED : SW_SHOW);
    return IsWindow(handle) ? handle : nullptr;
}

BOOL DestroyWindow(HWND window) {
    if (GetWindowThreadProcessId(window, nullptr) != GetCurrentThreadId())
        return Fail(IsWindow(window) ? ERROR_ACCESS_DENIED : ERROR_INVALID_WINDOW_HANDLE);
    if (IsMainWindowOfCaller(window))
        return PostMessageW(window, WM_CLOSE, 0, 0);
    if (!MarkForDestruction(window))
        return TRUE;
    DestroyOwnedWindows(window);
    SetVisible(window, false);
    GiveUpInput(window);
    SendDestroy(window);
    Remove(window);
    return TRUE;
}
