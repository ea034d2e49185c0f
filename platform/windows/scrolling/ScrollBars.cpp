#include "platform/windows/ScrollBars.h"

#include "platform/windows/Cursors.h"
#include "platform/windows/Input.h"
#include "platform/windows/controls/Control.h"
#include "platform/windows/controls/ControlClasses.h"
#include "platform/windows/scrolling/Slider.h"
#include "platform/windows/tree/NonClient.h"
#include "platform/windows/tree/Painting.h"
#include "platform/windows/tree/Placement.h"

using namespace Platform;

namespace {

constexpr UINT_PTR kRepeatTimer = 1;

std::optional<int> RequestOfKey(WPARAM key) {
    switch (key) {
    case VK_LEFT:
    case VK_UP: return SB_LINEUP;
    case VK_RIGHT:
    case VK_DOWN: return SB_LINEDOWN;
    case VK_PRIOR: return SB_PAGEUP;
    case VK_NEXT: return SB_PAGEDOWN;
    case VK_HOME: return SB_TOP;
    case VK_END: return SB_BOTTOM;
    default: return std::nullopt;
    }
}

class ScrollBarControl final : public Control {
public:
    using Control::Control;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case WM_GETDLGCODE: return DLGC_WANTARROWS;
        case WM_KEYDOWN: Ask(RequestOfKey(wParam)); break;
        case WM_LBUTTONDOWN: OnPress(PointFromLParam(lParam)); break;
        case WM_MOUSEMOVE: Ask(slider.Drag(Client(), PointFromLParam(lParam))); break;
        case WM_LBUTTONUP: LetGoOfMouse(); break;
        case WM_CAPTURECHANGED: OnRelease(); break;
        case WM_TIMER:
            SetTimer(m_window, kRepeatTimer, kRepeatInterval, nullptr);
            Ask(slider.Repeat(Client()));
            break;
        }
        return Control::OnMessage(message, wParam, lParam);
    }

    Slider slider{(Style() & SBS_VERT) != 0};

private:
    void Ask(std::optional<int> request) {
        if (!request)
            return;
        Repaint();
        TellParent(slider.Message(), slider.Parameter(*request), reinterpret_cast<LPARAM>(m_window));
    }

    void OnPress(POINT point) {
        SetCapture(m_window);
        SetTimer(m_window, kRepeatTimer, kRepeatDelay, nullptr);
        Repaint();
        Ask(slider.Press(Client(), point));
    }

    void OnRelease() {
        KillTimer(m_window, kRepeatTimer);
        Ask(slider.Release());
        Ask(SB_ENDSCROLL);
    }

    void Paint(HDC dc, const RECT& client) override {
        PaintBackground(dc, client, WM_CTLCOLORBTN);
        if (HasFocus())
            FillRoundedRect(dc, client, kControlRadius, GetControlColours().selected);
        if (IsEnabled())
            slider.Paint(dc, client, CurrentMood().hot || HasFocus());
    }
};

/// Null when there is no such bar.
std::shared_ptr<Slider> FindSlider(HWND window, int bar) {
    if (bar != SB_CTL) {
        const std::shared_ptr<FrameBars> bars = BarsOf(window);
        return {bars, bars ? &bars->Bar(bar) : nullptr};
    }
    const auto control = std::dynamic_pointer_cast<ScrollBarControl>(FindControl(window));
    return {control, control ? &control->slider : nullptr};
}

void ShowBar(HWND handle, DWORD styleBit, bool shown) {
    const bool changed = AskWindow(handle, [&](Window& window) {
        if (static_cast<bool>(window.style & styleBit) == shown)
            return false;
        window.style ^= styleBit;
        Expose(window);
        return true;
    });
    if (!changed)
        return;
    RetargetContexts();
    SendSize(handle);
}

} // namespace

WindowClass Platform::ScrollBarClass() {
    return {WC_SCROLLBAR, 0, ControlProcedure<ScrollBarControl>, LoadCursorW(nullptr, IDC_ARROW)};
}

int SetScrollInfo(HWND window, int bar, const SCROLLINFO* info, BOOL redraw) {
    const std::shared_ptr<Slider> slider = FindSlider(window, bar);
    if (!slider)
        return 0;
    slider->Set(*info);
    if (redraw && bar == SB_CTL)
        InvalidateRect(window, nullptr, TRUE);
    else if (redraw)
        ChangeWindow(window, InvalidateFrame);
    if (bar != SB_CTL && (info->fMask & (SIF_RANGE | SIF_PAGE)))
        ShowBar(window, bar == SB_VERT ? WS_VSCROLL : WS_HSCROLL,
                slider->CanScroll() || (info->fMask & SIF_DISABLENOSCROLL));
    return slider->Position();
}

BOOL GetScrollInfo(HWND window, int bar, SCROLLINFO* info) {
    const std::shared_ptr<Slider> slider = FindSlider(window, bar);
    if (slider)
        slider->Get(*info);
    return slider != nullptr;
}

int SetScrollPos(HWND window, int bar, int position, BOOL redraw) {
    const SCROLLINFO info{.cbSize = sizeof info, .fMask = SIF_POS, .nPos = position};
    return SetScrollInfo(window, bar, &info, redraw);
}

int GetScrollPos(HWND window, int bar) {
    return RequestedScrollPos(window, bar, SB_ENDSCROLL, 0);
}

int RequestedScrollPos(HWND window, int bar, int request, int line) {
    const std::shared_ptr<Slider> slider = FindSlider(window, bar);
    return slider ? slider->PositionFor(request, line) : 0;
}
