#include "platform/windows/tree/Placement.h"

#include "platform/PluginCalls.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/tree/Focus.h"
#include "platform/windows/tree/Overflow.h"
#include "platform/windows/tree/Painting.h"

using namespace Platform;

namespace {

struct Placement {
    RECT rect{};
    DWORD showState = 0;
    RECT shown{}; ///< Less than `rect` where the screen has no room for a dialog.
};

enum class Source { Program, Display };

Placement PlacementOf(HWND handle) {
    return AskWindow(handle, [](const Window& window) {
        return Placement{window.GivenRect(), window.style & kShowStateBits, window.rect};
    });
}

POINT PositionOf(const RECT& rect) {
    return {rect.left, rect.top};
}

SIZE SizeOf(const RECT& rect) {
    return {Width(rect), Height(rect)};
}

FrameRequests Differences(const Placement& before, const Placement& after) {
    return {.move = PositionOf(before.shown) != PositionOf(after.shown),
            .resize = SizeOf(before.shown) != SizeOf(after.shown),
            .changeShowState = before.showState != after.showState};
}

void Store(Window& window, const Placement& placement) {
    if ((placement.showState & ~window.style) & WS_MAXIMIZE)
        window.frame.restoredRect = window.rect;
    InvalidateBeneath(window);
    ShowPart(window, placement.rect, placement.shown);
    window.style = (window.style & ~kShowStateBits) | placement.showState;
}

bool IsOwnedBy(const Window& window, HWND owner) {
    const Window* next = LookUp(window.owner);
    return next && (next->handle == owner || IsOwnedBy(*next, owner));
}

bool HasMinimisedOwner(const Window& window) {
    const Window* owner = LookUp(window.owner);
    return owner && ((owner->style & WS_MINIMIZE) || HasMinimisedOwner(*owner));
}

/// The windows that it owns, and those that they own, are out of sight while it is minimised.
void TakeOwnedWindowsAlong(HWND owner, bool minimised) {
    std::vector<HWND> windows = AskWindow(owner, [](const Window& window) { return TopLevelWindowsOf(*window.queue); });
    // A window manager wants to see an owner before what it owns.
    if (!minimised)
        std::ranges::reverse(windows);
    for (const HWND handle : windows) {
        const bool follows = AskWindow(handle, [&](const Window& window) {
            return IsOwnedBy(window, owner) &&
                   (minimised ? window.HasVisibleStyle() : window.frame.hiddenWithOwner && !HasMinimisedOwner(window));
        });
        if (!follows)
            continue;
        CallProcedure(handle, WM_SHOWWINDOW, !minimised, minimised ? SW_PARENTCLOSING : SW_PARENTOPENING);
        SetVisible(handle, !minimised);
        ChangeWindow(handle, [&](Window& window) { window.frame.hiddenWithOwner = minimised; });
    }
}

/// Of a dialog, the program may ask for more than the screen has room for.
Placement WithRoom(HWND handle, Placement placement) {
    const Placement before = PlacementOf(handle);
    const DWORD dialogStyle =
        AskWindow(handle, [](const Window& window) { return IsDialog(window) ? window.style : 0; });
    placement.shown = dialogStyle && !placement.showState ? PartWithRoom(placement.rect, dialogStyle) : placement.rect;
    if (placement.rect == before.rect && SizeOf(placement.shown) == SizeOf(before.shown))
        placement.shown = before.shown; // wherever the user has moved it
    placement.rect = MakeRect(PositionOf(placement.shown), SizeOf(placement.rect));
    return placement;
}

void Place(HWND handle, Placement placement, Source source) {
    if (source == Source::Program)
        placement = WithRoom(handle, placement);
    const Placement before = PlacementOf(handle);
    const FrameRequests changes = Differences(before, placement);
    const bool isResized = changes.resize || SizeOf(before.rect) != SizeOf(placement.rect);
    if (!changes.move && !isResized && !changes.changeShowState)
        return;
    ChangeWindow(handle, [&](Window& window) {
        Store(window, placement);
        if (window.parent || isResized || changes.changeShowState)
            Expose(window);
        if (source == Source::Program)
            TellDisplay(window, changes);
    });
    RetargetContexts();
    if (changes.move)
        CallProcedure(handle, WM_MOVE, 0, MAKELPARAM(placement.rect.left, placement.rect.top));
    if (isResized || changes.changeShowState)
        SendSize(handle);
    if ((before.showState ^ placement.showState) & WS_MINIMIZE)
        TakeOwnedWindowsAlong(handle, placement.showState & WS_MINIMIZE);
}

SizeLimits AskSizeLimits(HWND handle) {
    if ((GetWindowLongPtrW(handle, GWL_STYLE) & (WS_THICKFRAME | WS_CHILD)) != WS_THICKFRAME)
        return {};
    MINMAXINFO answer{};
    CallProcedure(handle, WM_GETMINMAXINFO, 0, reinterpret_cast<LPARAM>(&answer));
    const auto [least, largest] = answer;
    const SizeLimits limits{{least.x, least.y},
                            {largest.x ? largest.x : kLongestSide, largest.y ? largest.y : kLongestSide}};
    ChangeWindow(handle, [&](Window& window) {
        if (std::exchange(window.frame.sizeLimits, limits) != limits)
            TellDisplay(window);
    });
    return limits;
}

void Move(HWND handle, POINT position, SIZE size, UINT flags) {
    const SizeLimits limits = AskSizeLimits(handle);
    Placement placement = PlacementOf(handle);
    position = flags & SWP_NOMOVE ? PositionOf(placement.rect) : position;
    size = flags & SWP_NOSIZE ? SizeOf(placement.rect) : size;
    placement.rect = MakeRect(position, limits.Apply(size));
    if (!(flags & SWP_NOSIZE))
        ChangeWindow(handle, [&](Window& window) { window.frame.given = SizeOf(placement.rect); });
    Place(handle, placement, Source::Program);
}

void ChangeOrder(Window& window, HWND insertAfter) {
    if (insertAfter == HWND_TOPMOST && !window.parent)
        window.exStyle |= WS_EX_TOPMOST;
    const std::vector<Window*> before = Siblings(window);
    Restack(window, insertAfter);
    if (Siblings(window) != before)
        InvalidateBeneath(window);
    TellDisplay(window);
}

DWORD ShowStateAfter(int command, DWORD state) {
    switch (command) {
    case SW_SHOWMAXIMIZED: return WS_MAXIMIZE;
    case SW_SHOWMINNOACTIVE:
    case SW_MINIMIZE: return state | WS_MINIMIZE;
    case SW_RESTORE: return state & WS_MINIMIZE ? state & WS_MAXIMIZE : 0;
    case SW_SHOWNORMAL:
    case SW_SHOWNOACTIVATE: return 0;
    default: return state;
    }
}

void ChangeShowState(HWND handle, int command) {
    const Placement before = PlacementOf(handle);
    Placement after{before.rect, ShowStateAfter(command, before.showState)};
    if ((after.showState & ~before.showState) & WS_MAXIMIZE)
        after.rect = WorkAreaOf(before.rect);
    else if ((before.showState & ~after.showState) & WS_MAXIMIZE)
        after.rect = AskWindow(handle, [](const Window& window) { return window.frame.restoredRect; });
    Place(handle, after, Source::Program);
}

/// The desktop tells of a drag only afterwards, so a window that objects is put right again.
void FinishSizing(HWND handle, const RECT& before, const RECT& dragged) {
    const bool left = dragged.left != before.left;
    const bool top = dragged.top != before.top;
    const UINT edges = top ? (left ? WMSZ_TOPLEFT : WMSZ_TOPRIGHT) : (left ? WMSZ_BOTTOMLEFT : WMSZ_BOTTOMRIGHT);
    RECT wanted = dragged;
    CallProcedure(handle, WM_SIZING, edges, reinterpret_cast<LPARAM>(&wanted));
    if (wanted != dragged)
        Move(handle, PositionOf(wanted), SizeOf(wanted), 0);
    CallProcedure(handle, WM_EXITSIZEMOVE);
    UpdateWindow(handle); // or nothing would show while the drag reports sizes faster than the window follows
}

/// What the program has of a window when the user or the desktop makes it as large as `shown`. Of a dialog it needs
/// all, also while the desktop still tells of an earlier size.
RECT WholeOf(const Window& window, const RECT& shown) {
    if (!IsDialog(window))
        return shown;
    const SIZE needed = window.style & WS_THICKFRAME ? window.frame.sizeLimits.least : window.frame.given;
    const int barWidth = Height(shown) < needed.cy ? kScrollBarWidth : 0;
    const int barHeight = Width(shown) < needed.cx ? kScrollBarWidth : 0;
    return MakeRect(PositionOf(shown),
                    {std::max(Width(shown) - barWidth, needed.cx), std::max(Height(shown) - barHeight, needed.cy)});
}

void TakeReportedPlacement(HWND handle) {
    const auto placement = AskWindow(handle, [](Window& window) {
        const RECT shown = std::exchange(window.frame.reportedRect, {}).value_or(window.rect);
        return std::optional(Placement{
            WholeOf(window, shown),
            std::exchange(window.frame.reportedShowState, {}).value_or(window.style & kShowStateBits), shown});
    });
    if (!placement)
        return;
    const Placement before = PlacementOf(handle);
    Place(handle, *placement, Source::Display);
    if ((placement->showState & ~before.showState) & WS_MINIMIZE)
        CallProcedure(handle, WM_SYSCOMMAND, SC_MINIMIZE);
    else if (!before.showState && !placement->showState && SizeOf(before.rect) != SizeOf(placement->rect))
        FinishSizing(handle, before.rect, placement->rect);
}

/// Until the desktop has maximised a window, whose size only it knows: else all would be painted in another one first.
/// A busy desktop shows a new window late, and until then nobody misses its pixels.
void AwaitDesktop(HWND handle, bool isShown) {
    constexpr DWORD kPause = 5, kLongest = 500, kLongestUnseen = 5000;
    const auto isPlaced = [&](const Window& window) {
        const auto& place = window.frame.reportedRect;
        isShown |= place.has_value();
        return place && SizeOf(*place) != SizeOf(window.frame.restoredRect);
    };
    for (DWORD waited = 0; !AskWindow(handle, isPlaced) && waited < (isShown ? kLongest : kLongestUnseen);
         waited += kPause)
        Sleep(kPause);
    TakeReportedPlacement(handle);
}

/// Returns whether the window was visible.
bool Show(HWND handle, int command) {
    const LONG_PTR style = GetWindowLongPtrW(handle, GWL_STYLE);
    const bool wasVisible = style & WS_VISIBLE;
    const bool visible = command != SW_HIDE;
    if (visible != wasVisible)
        CallProcedure(handle, WM_SHOWWINDOW, visible);
    if (visible && !(style & WS_CHILD)) {
        Move(handle, {}, {}, SWP_NOMOVE | SWP_NOSIZE);
        ChangeShowState(handle, command);
    }
    const bool activates = visible && !(style & WS_CHILD) && command != SW_MINIMIZE && command != SW_SHOWMINNOACTIVE &&
                           command != SW_SHOWNA && command != SW_SHOWNOACTIVATE;
    SetVisible(handle, visible, activates);
    if (command == SW_SHOWMAXIMIZED && !(style & (WS_CHILD | WS_MAXIMIZE)) && TheDisplay().SizesMaximisedWindows())
        AwaitDesktop(handle, wasVisible);
    if (!visible || command == SW_MINIMIZE || command == SW_SHOWMINNOACTIVE)
        GiveUpInput(handle);
    else if (activates)
        Activate(handle);
    return wasVisible;
}

void ChangeParent(Window& window, Window& parent) {
    InvalidateBeneath(window);
    std::erase(Siblings(window), &window);
    window.parent = &parent;
    Restack(window, HWND_TOP);
    Expose(window);
}

void Apply(const WINDOWPOS& request) {
    const HWND handle = request.hwnd;
    if (request.flags & SWP_HIDEWINDOW)
        Show(handle, SW_HIDE);
    if (!(request.flags & SWP_NOZORDER))
        ChangeWindow(handle, [&](Window& window) { ChangeOrder(window, request.hwndInsertAfter); });
    Move(handle, {request.x, request.y}, {request.cx, request.cy}, request.flags);
    const bool activates = !(request.flags & SWP_NOACTIVATE);
    if (request.flags & SWP_SHOWWINDOW)
        Show(handle, activates ? SW_SHOW : SW_SHOWNA);
    else if (activates && IsWindowVisible(handle))
        Activate(handle);
    RetargetContexts();
}

/// Reports that come faster than the window's thread takes them fall together.
Frame& FrameForReport(Window& window) {
    if (!window.frame.reportedRect && !window.frame.reportedShowState)
        PostCall(*window.queue, [handle = window.handle] { TakeReportedPlacement(handle); });
    return window.frame;
}

} // namespace

namespace Platform {

RECT MakeRect(POINT position, SIZE size) {
    return {position.x, position.y, position.x + std::clamp(size.cx, 0, kLongestSide),
            position.y + std::clamp(size.cy, 0, kLongestSide)};
}

RECT CentredRect(SIZE size, HWND over) {
    RECT base{};
    if (over && AskWindow(over, IsOnScreen))
        GetWindowRect(over, &base);
    else
        SystemParametersInfoW(SPI_GETWORKAREA, 0, &base, 0);
    const POINT position{base.left + (Width(base) - size.cx) / 2, base.top + (Height(base) - size.cy) / 2};
    return MoveInto(WorkAreaOf(base), MakeRect(position, size));
}

void SendSize(HWND window) {
    const DWORD showState = PlacementOf(window).showState;
    RECT rect;
    GetClientRect(window, &rect);
    if (showState & WS_MINIMIZE)
        CallProcedure(window, WM_SIZE, SIZE_MINIMIZED);
    else
        CallProcedure(window, WM_SIZE, showState ? SIZE_MAXIMIZED : SIZE_RESTORED,
                      MAKELPARAM(Width(rect), Height(rect)));
}

void SetVisible(HWND handle, bool visible, bool activates) {
    if (visible)
        TheDisplay(); // connects now, not under the lock
    ChangeWindow(handle, [&](Window& window) {
        window.frame.hiddenWithOwner = false;
        if (static_cast<bool>(window.style & WS_VISIBLE) == visible)
            return;
        InvalidateBeneath(window);
        window.style ^= WS_VISIBLE;
        for (HWND* holder : {&Screen().pointerGrab, &window.queue->frameDrag})
            if (*holder == handle)
                *holder = nullptr;
        Expose(window);
        TellDisplay(window, visible ? RequestsOnShowing(window, activates) : FrameRequests());
    });
    RetargetContexts();
}

void ReportPlacement(HWND handle, const RECT& screenRect) {
    ChangeWindow(handle, [&](Window& window) {
        FrameForReport(window).reportedRect = MakeRect(PositionOf(screenRect), SizeOf(screenRect));
    });
}

void ReportShowState(HWND handle, DWORD state) {
    ChangeWindow(handle, [&](Window& window) { FrameForReport(window).reportedShowState = state; });
}

void ReportCloseRequest(HWND window) {
    if (IsWindowEnabled(window))
        PostMessageW(window, WM_CLOSE, 0, 0);
}

} // namespace Platform

BOOL ShowWindow(HWND window, int command) {
    bool wasVisible = false;
    RunOnWindowThread(window, [&] { wasVisible = Show(window, command); });
    return wasVisible;
}

BOOL SetWindowPos(HWND handle, HWND insertAfter, int x, int y, int width, int height, UINT flags) {
    return RunOnWindowThread(handle, [&] {
        WINDOWPOS request{handle, insertAfter, x, y, width, height, flags};
        CallProcedure(handle, WM_WINDOWPOSCHANGING, 0, reinterpret_cast<LPARAM>(&request));
        Apply(request);
        CallProcedure(handle, WM_WINDOWPOSCHANGED, 0, reinterpret_cast<LPARAM>(&request));
    });
}

BOOL MoveWindow(HWND window, int x, int y, int width, int height, BOOL) {
    return SetWindowPos(window, nullptr, x, y, width, height, SWP_NOZORDER | SWP_NOACTIVATE);
}

HWND SetParent(HWND child, HWND parent) {
    HWND before = nullptr;
    RunOnWindowThread(child, [&] {
        if (GetAncestor(child, GA_ROOT) != GetAncestor(parent, GA_ROOT))
            GiveUpInput(child);
        ChangeWindow(child, [&](Window& window) {
            Window* other = LookUp(parent);
            if (!window.parent || !other || other->queue != window.queue || IsWithin(other, &window))
                return SetLastError(ERROR_INVALID_PARAMETER);
            before = window.parent->handle;
            ChangeParent(window, *other);
        });
        RetargetContexts();
    });
    return before;
}

BOOL ScrollWindow(HWND handle, int dx, int dy) {
    return RunOnWindowThread(handle, [&] {
        ChangeWindow(handle, [&](Window& window) {
            for (Window* child : window.children)
                OffsetRect(&child->rect, dx, dy);
            Expose(window);
        });
        RetargetContexts();
    });
}
