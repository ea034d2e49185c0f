#include "platform/windows/tree/Overflow.h"

#include "platform/windows/Desktop.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/Input.h"
#include "platform/windows/Swipe.h"
#include "platform/windows/tree/NonClient.h"
#include "platform/windows/tree/Painting.h"
#include "platform/windows/tree/Placement.h"

namespace Platform {
namespace {

constexpr int kLine = 24;
constexpr int kLinesPerNotch = 3;
constexpr int kRoomAroundFocus = 12;

/// Few window managers need all the height that is kept for a title, and a dialog's lowest pixels are empty.
constexpr int kSpareHeight = 12;

SIZE SizeOf(const RECT& rect) {
    return {Width(rect), Height(rect)};
}

/// The point of the content nearest to the wanted one that can stand at the upper left.
POINT WithinContent(const Window& dialog, POINT wanted) {
    const SIZE content = SizeOf(dialog.ClientRect()), part = SizeOf(dialog.ShownClientRect());
    return {std::clamp(wanted.x, 0, std::max(content.cx - part.cx, 0)),
            std::clamp(wanted.y, 0, std::max(content.cy - part.cy, 0))};
}

void SetBars(Window& dialog) {
    if (!dialog.bars)
        dialog.bars = std::make_shared<FrameBars>();
    const SIZE content = SizeOf(dialog.ClientRect()), part = SizeOf(dialog.ShownClientRect());
    const auto set = [](Slider& slider, int length, int page, int position) {
        slider.Set({sizeof(SCROLLINFO), SIF_ALL, 0, length - 1, static_cast<UINT>(page), position, 0});
    };
    set(dialog.bars->horizontal, content.cx, part.cx, dialog.frame.scrolled.x);
    set(dialog.bars->vertical, content.cy, part.cy, dialog.frame.scrolled.y);
}

void ScrollTo(HWND handle, POINT wanted) {
    ChangeWindow(handle, [&](Window& dialog) {
        const POINT before = std::exchange(dialog.frame.scrolled, WithinContent(dialog, wanted));
        if (dialog.frame.scrolled == before)
            return;
        SetBars(dialog);
        Expose(dialog);
    });
    RetargetContexts();
}

/// From where a stretch shows, as near to the present position as can be; its start, if it is too long.
int Revealing(int start, int end, int position, int page) {
    return std::min(start - kRoomAroundFocus, std::max(position, end + kRoomAroundFocus - page));
}

} // namespace

bool IsDialog(const Window& window) {
    return !window.parent && window.windowClass->name == WC_DIALOG;
}

RECT PartWithRoom(const RECT& given, DWORD style) {
    const SIZE room = SizeOf(FitOnScreen(given, style | WS_THICKFRAME));
    if (Width(given) <= room.cx && Height(given) <= room.cy + kSpareHeight)
        return given;
    RECT withBars = given;
    withBars.right += room.cy < Height(given) ? kScrollBarWidth : 0;
    withBars.bottom += room.cx < Width(given) ? kScrollBarWidth : 0;
    return FitOnScreen(withBars, style | WS_THICKFRAME);
}

void ShowPart(Window& window, const RECT& given, const RECT& shown) {
    const SIZE part = SizeOf(shown), whole = SizeOf(given);
    const SIZE before = std::exchange(window.frame.whole, part.cx < whole.cx || part.cy < whole.cy ? whole : SIZE{});
    window.rect = shown;
    if (!window.frame.whole.cx && !before.cx)
        return;
    window.style &= ~(WS_HSCROLL | WS_VSCROLL);
    if (window.frame.whole.cx) {
        const bool isLow = part.cy < whole.cy;
        const bool isNarrow = part.cx - (isLow ? kScrollBarWidth : 0) < whole.cx;
        const bool isLowAboveBar = part.cy - (isNarrow ? kScrollBarWidth : 0) < whole.cy;
        window.style |= (isNarrow ? WS_HSCROLL : 0) | (isLowAboveBar ? WS_VSCROLL : 0);
    }
    window.frame.scrolled = WithinContent(window, window.frame.scrolled);
    SetBars(window);
}

bool ScrollDialog(HWND handle, UINT message, WPARAM wParam) {
    const auto scrolled = AskWindow(handle, [](const Window& window) {
        return window.frame.whole.cx ? std::optional(window.frame.scrolled) : std::nullopt;
    });
    if (!scrolled)
        return false;
    auto [x, y] = *scrolled;
    switch (message) {
    case WM_HSCROLL: x = RequestedScrollPos(handle, SB_HORZ, LOWORD(wParam), kLine); break;
    case WM_VSCROLL: y = RequestedScrollPos(handle, SB_VERT, LOWORD(wParam), kLine); break;
    case WM_MOUSEWHEEL: y -= GET_WHEEL_DELTA_WPARAM(wParam) * kLinesPerNotch * kLine / WHEEL_DELTA; break;
    case WM_SWIPE: y -= GET_WHEEL_DELTA_WPARAM(wParam); break;
    default: return false;
    }
    ScrollTo(handle, {x, y});
    return true;
}

void RevealInDialog(HWND control) {
    HWND handle = nullptr;
    POINT wanted{};
    ChangeWindow(control, [&](Window& window) {
        const Window& dialog = RootOf(window);
        if (!dialog.frame.whole.cx || &dialog == &window || !IsOnScreen(window))
            return;
        handle = dialog.handle;
        RECT rect = window.WholeRect();
        const POINT from = ScreenOrigin(window), origin = ScreenOrigin(dialog);
        OffsetRect(&rect, from.x - origin.x, from.y - origin.y);
        const RECT part = dialog.ShownClientRect();
        wanted = {Revealing(rect.left, rect.right, part.left, Width(part)),
                  Revealing(rect.top, rect.bottom, part.top, Height(part))};
    });
    if (handle)
        ScrollTo(handle, wanted);
}

} // namespace Platform
