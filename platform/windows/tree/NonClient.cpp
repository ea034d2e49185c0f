#include "platform/windows/tree/NonClient.h"

#include "platform/windows/Input.h"
#include "platform/windows/controls/Control.h"
#include "platform/windows/tree/Painting.h"

namespace Platform {
namespace {

/// Beyond the numbers that programs give to their timers.
constexpr UINT_PTR kRepeatTimer = UINTPTR_MAX;

/// Rectangles on the screen; those of absent bars are empty.
struct FrameParts {
    RECT whole{};
    RECT client{};
    RECT horizontal{};
    RECT vertical{};
    RECT corner{};
    bool field = false;
    bool hovered = false;

    const RECT& Track(int part) const { return part == HTVSCROLL ? vertical : horizontal; }
};

FrameParts FramePartsOf(HWND handle) {
    return AskWindow(handle, [](const Window& window) {
        const POINT origin = ScreenOrigin(window);
        RECT whole = window.WholeRect();
        RECT client = window.ShownClientRect();
        OffsetRect(&whole, origin.x, origin.y);
        OffsetRect(&client, origin.x, origin.y);
        const RECT inner = Inset(whole, window.BorderWidth());
        return FrameParts{.whole = whole,
                          .client = client,
                          .horizontal = {client.left, client.bottom, client.right, inner.bottom},
                          .vertical = {client.right, client.top, inner.right, client.bottom},
                          .corner = {client.right, client.bottom, inner.right, inner.bottom},
                          .field = window.HasFieldBorder(),
                          .hovered = window.queue->hoveredFrame == window.handle};
    });
}

Slider& HeldBar(FrameBars& bars) {
    return bars.Bar(bars.heldPart == HTVSCROLL ? SB_VERT : SB_HORZ);
}

void Ask(HWND window, const Slider& slider, std::optional<int> request) {
    if (!request)
        return;
    ChangeWindow(window, InvalidateFrame);
    CallProcedure(window, slider.Message(), slider.Parameter(*request));
}

void RepeatPaging(HWND window, UINT, UINT_PTR, DWORD) {
    const std::shared_ptr<FrameBars> bars = BarsOf(window);
    SetTimer(window, kRepeatTimer, kRepeatInterval, RepeatPaging);
    Ask(window, HeldBar(*bars), HeldBar(*bars).Repeat(FramePartsOf(window).Track(bars->heldPart)));
}

void Hold(HWND handle, int part) {
    ChangeWindow(handle, [&](Window& window) {
        window.bars->heldPart = part;
        window.queue->frameDrag = part == HTNOWHERE ? nullptr : handle;
        InvalidateFrame(window);
    });
}

void ResizeRoot(HWND window, POINT corner) {
    const HWND root = GetAncestor(window, GA_ROOT);
    RECT rect;
    GetWindowRect(root, &rect);
    rect = {rect.left, rect.top, corner.x, corner.y};
    CallProcedure(root, WM_SIZING, WMSZ_BOTTOMRIGHT, reinterpret_cast<LPARAM>(&rect));
    MoveWindow(root, rect.left, rect.top, Width(rect), Height(rect), TRUE);
}

void PaintBorder(HDC dc, HWND window, const FrameParts& parts) {
    const std::shared_ptr<Control> control = FindControl(window);
    const COLORREF fill = control ? control->Background() : GetControlColours().window;
    if (parts.field) {
        const HWND focus = GetFocus();
        FillRect(dc, &parts.whole, AskParentForBrush(window, dc, WM_CTLCOLORBTN));
        PaintField(dc, parts.whole,
                   {.enabled = IsWindowEnabled(window) != FALSE, .focused = focus == window || IsChild(window, focus)},
                   fill);
        return;
    }
    const int width = parts.client.left - parts.whole.left;
    if (width == kRoundedBorderWidth)
        return PaintPopupFrame(dc, parts.whole);
    FillSolidRect(dc, parts.whole, GetControlColours().border);
    FillSolidRect(dc, Inset(parts.whole, width), fill);
}

void PaintGrip(HDC dc, const RECT& corner) {
    const POINT origin{corner.right, corner.bottom};
    StrokeLines(dc, origin, {{-8, -2}, {-2, -8}}, 1, GetControlColours().disabledText);
    StrokeLines(dc, origin, {{-4.5, -2}, {-2, -4.5}}, 1, GetControlColours().disabledText);
}

bool HasGrip(HWND window, const RECT& corner) {
    const POINT middle = CentreOf(corner);
    return !IsRectEmpty(&corner) &&
           CallProcedure(window, WM_NCHITTEST, 0, MAKELPARAM(middle.x, middle.y)) == HTBOTTOMRIGHT;
}

} // namespace

std::shared_ptr<FrameBars> BarsOf(HWND handle) {
    return AskWindow(handle, [](Window& window) {
        if (!window.bars)
            window.bars = std::make_shared<FrameBars>();
        return window.bars;
    });
}

int HitTestFrame(HWND window, POINT point) {
    const FrameParts parts = FramePartsOf(window);
    const std::pair<const RECT*, int> codes[] = {{&parts.client, HTCLIENT},
                                                 {&parts.vertical, HTVSCROLL},
                                                 {&parts.horizontal, HTHSCROLL},
                                                 {&parts.whole, HTBORDER}};
    for (const auto& [rect, code] : codes)
        if (PtInRect(rect, point))
            return code;
    return HTNOWHERE;
}

void PaintFrame(HWND window) {
    const FrameParts parts = FramePartsOf(window);
    const std::shared_ptr<FrameBars> bars = BarsOf(window);
    if (!bars)
        return;
    const HDC dc = GetWindowDC(window);
    SetViewportOrgEx(dc, -parts.whole.left, -parts.whole.top, nullptr);
    ExcludeClipRect(dc, parts.client.left, parts.client.top, parts.client.right, parts.client.bottom);
    PaintBorder(dc, window, parts);
    bars->vertical.Paint(dc, parts.vertical, parts.hovered);
    bars->horizontal.Paint(dc, parts.horizontal, parts.hovered);
    if (HasGrip(window, parts.corner))
        PaintGrip(dc, parts.corner);
    ReleaseDC(window, dc);
}

void PressFrame(HWND window, int part, POINT point) {
    const std::shared_ptr<FrameBars> bars = BarsOf(window);
    if (!bars || (part != HTVSCROLL && part != HTHSCROLL && part != HTBOTTOMRIGHT))
        return;
    Hold(window, part);
    if (part == HTBOTTOMRIGHT) {
        const RECT root = FramePartsOf(GetAncestor(window, GA_ROOT)).whole;
        bars->gripOffset = {root.right - point.x, root.bottom - point.y};
        return;
    }
    SetTimer(window, kRepeatTimer, kRepeatDelay, RepeatPaging);
    Ask(window, HeldBar(*bars), HeldBar(*bars).Press(FramePartsOf(window).Track(part), point));
}

void DragFrame(HWND window, POINT point) {
    const std::shared_ptr<FrameBars> bars = BarsOf(window);
    if (!bars || bars->heldPart == HTNOWHERE)
        return;
    if (GetKeyState(VK_LBUTTON) >= 0) // the release went elsewhere
        ReleaseFrame(window);
    else if (bars->heldPart == HTBOTTOMRIGHT)
        ResizeRoot(window, {point.x + bars->gripOffset.cx, point.y + bars->gripOffset.cy});
    else
        Ask(window, HeldBar(*bars), HeldBar(*bars).Drag(FramePartsOf(window).Track(bars->heldPart), point));
}

void ReleaseFrame(HWND window) {
    const std::shared_ptr<FrameBars> bars = BarsOf(window);
    if (!bars || bars->heldPart == HTNOWHERE)
        return;
    const bool resized = bars->heldPart == HTBOTTOMRIGHT;
    Slider& slider = HeldBar(*bars);
    Hold(window, HTNOWHERE);
    KillTimer(window, kRepeatTimer);
    if (resized) {
        CallProcedure(GetAncestor(window, GA_ROOT), WM_EXITSIZEMOVE);
        return;
    }
    Ask(window, slider, slider.Release());
    Ask(window, slider, SB_ENDSCROLL);
}

} // namespace Platform
