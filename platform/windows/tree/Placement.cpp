#include "platform/windows/tree/Placement.h"

#include "platform/windows/tree/Focus.h"
#include "platform/windows/tree/Painting.h"

using namespace Platform;

namespace {

/// Its pixels stay within the limit of a surface.
constexpr LONG kLongestSide = 16384;

struct Placement {
    RECT rect{};
    DWORD showState = 0;
};

enum class Source { Program, Display };

Placement PlacementOf(HWND handle) {
    return AskWindow(handle, [](const Window& window) {
        return Placement{window.rect, window.style & kShowStateBits};
    });
}

POINT PositionOf(const RECT& rect) {
    return {rect.left, rect.top};
}

SIZE SizeOf(const RECT& rect) {
    return {Width(rect), Height(rect)};
}

FrameRequests Differences(const Placement& before, const Placement& after) {
    return {.move = PositionOf(before.rect) != PositionOf(after.rect),
            .resize = SizeOf(before.rect) != SizeOf(after.rect),
            .changeShowState = before.showState != after.showState};
}

void Store(Window& window, const Placement& placement) {
    if ((placement.showState & ~window.style) & WS_MAXIMIZE)
        window.frame.restoredRect = window.rect;
    InvalidateBeneath(window);
    window.rect = placement.rect;
    window.style = (window.style & ~kShowStateBits) | placement.showState;
}

void Place(HWND handle, const Placement& placement, Source source) {
    const FrameRequests changes = Differences(PlacementOf(handle), placement);
    if (!changes.move && !changes.resize && !changes.changeShowState)
        return;
    ChangeWindow(handle, [&](Window& window) {
        Store(window, placement);
        if (window.parent || changes.resize || changes.changeShowState)
            Expose(window);
        if (source == Source::Program)
            TellDisplay(window, changes);
    });
    RetargetContexts();
    if (changes.move)
        CallProcedure(handle, WM_MOVE, 0, MAKELPARAM(placement.rect.left, placement.rect.top));
    if (changes.resize || changes.changeShowState)
        SendSize(handle);
}

SIZE AskMinimumSize(HWND handle) {
    if ((GetWindowLongPtrW(handle, GWL_STYLE) & (WS_THICKFRAME | WS_CHILD)) != WS_THICKFRAME)
        return {};
    MINMAXINFO limits{};
    CallProcedure(handle, WM_GETMINMAXINFO, 0, reinterpret_cast<LPARAM>(&limits));
    const SIZE minimum{limits.ptMinTrackSize.x, limits.ptMinTrackSize.y};
    ChangeWindow(handle, [&](Window& window) { window.frame.minimumSize = minimum; });
    return minimum;
}

void Move(HWND handle, POINT position, SIZE size, UINT flags) {
    const SIZE minimum = AskMinimumSize(handle);
    Placement placement = PlacementOf(handle);
    position = flags & SWP_NOMOVE ? PositionOf(placement.rect) : position;
    size = flags & SWP_NOSIZE ? SizeOf(placement.rect) : size;
    placement.rect = MakeRect(position, {std::max(size.cx, minimum.cx), std::max(size.cy, minimum.cy)});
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
        after.rect = TheDisplay().WorkArea();
    else if ((before.showState & ~after.showState) & WS_MAXIMIZE)
        after.rect = AskWindow(handle, [](const Window& window) { return window.frame.restoredRect; });
    Place(handle, after, Source::Program);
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
    SetVisible(handle, visible);
    if (!visible || command == SW_MINIMIZE)
        GiveUpInput(handle);
    else if (command != SW_SHOWNA && command != SW_SHOWNOACTIVATE && !(style & WS_CHILD))
        Activate(handle);
    return wasVisible;
}

void TakeReportedPlacement(HWND handle) {
    const auto placement = AskWindow(handle, [](Window& window) {
        return std::optional(
            Placement{std::exchange(window.frame.reportedRect, {}).value_or(window.rect),
                      std::exchange(window.frame.reportedShowState, {}).value_or(window.style & kShowStateBits)});
    });
    if (placement)
        Place(handle, *placement, Source::Display);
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
    const RECT workArea = TheDisplay().WorkArea();
    RECT base = workArea;
    if (over && AskWindow(over, IsOnScreen))
        GetWindowRect(over, &base);
    POINT position{base.left + (Width(base) - size.cx) / 2, base.top + (Height(base) - size.cy) / 2};
    if (PtInRect(&workArea, {(base.left + base.right) / 2, (base.top + base.bottom) / 2}))
        position = {std::max(workArea.left, std::min(position.x, workArea.right - size.cx)),
                    std::max(workArea.top, std::min(position.y, workArea.bottom - size.cy))};
    return MakeRect(position, size);
}

void SendSize(HWND window) {
    const auto [rect, showState] = PlacementOf(window);
    if (showState & WS_MINIMIZE)
        CallProcedure(window, WM_SIZE, SIZE_MINIMIZED);
    else
        CallProcedure(window, WM_SIZE, showState ? SIZE_MAXIMIZED : SIZE_RESTORED,
                      MAKELPARAM(Width(rect), Height(rect)));
}

void SetVisible(HWND handle, bool visible) {
    if (visible)
        TheDisplay(); // connects now, not under the lock
    ChangeWindow(handle, [&](Window& window) {
        if (static_cast<bool>(window.style & WS_VISIBLE) == visible)
            return;
        InvalidateBeneath(window);
        window.style ^= WS_VISIBLE;
        Expose(window);
        TellDisplay(window);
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
        if (flags & SWP_HIDEWINDOW)
            Show(handle, SW_HIDE);
        if (!(flags & SWP_NOZORDER))
            ChangeWindow(handle, [&](Window& window) { ChangeOrder(window, insertAfter); });
        Move(handle, {x, y}, {width, height}, flags);
        if (flags & SWP_SHOWWINDOW)
            Show(handle, SW_SHOWNA);
        if (!(flags & SWP_NOACTIVATE) && IsWindowVisible(handle))
            Activate(handle);
        RetargetContexts();
    });
}

BOOL MoveWindow(HWND window, int x, int y, int width, int height, BOOL) {
    return SetWindowPos(window, nullptr, x, y, width, height, SWP_NOZORDER | SWP_NOACTIVATE);
}
