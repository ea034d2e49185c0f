#include "platform/windows/UpDown.h"

#include "platform/windows/Cursors.h"
#include "platform/windows/Input.h"
#include "platform/windows/WindowObject.h"
#include "platform/windows/controls/Control.h"
#include "platform/windows/controls/ControlClasses.h"
#include "platform/windows/scrolling/Slider.h"

#include <cwchar>

namespace Platform {
namespace {

constexpr int kArrowsWidth = 18;
constexpr int kGapToBuddy = 2;
constexpr UINT_PTR kRepeatTimer = 1;

/// Hands the buddy's arrow keys to the arrows.
class Buddy final : public WindowObject {
public:
    explicit Buddy(HWND arrows) : m_arrows(arrows) {}

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_KEYDOWN && (wParam == VK_UP || wParam == VK_DOWN))
            return SendMessageW(m_arrows, message, wParam, lParam);
        return WindowObject::OnMessage(message, wParam, lParam);
    }

    HWND m_arrows;
};

RECT RectInParent(HWND window) {
    RECT rect;
    GetWindowRect(window, &rect);
    MapWindowRect(nullptr, GetParent(window), &rect);
    return rect;
}

HWND PreviousSibling(HWND handle) {
    return AskWindow(handle, [](const Window& window) {
        const auto own = std::ranges::find(Siblings(window), &window);
        return own == Siblings(window).begin() ? nullptr : (*std::prev(own))->handle;
    });
}

class UpDown final : public Control {
public:
    using Control::Control;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case WM_CREATE: SetBuddy(Style() & UDS_AUTOBUDDY ? PreviousSibling(m_window) : nullptr); break;
        case UDM_SETBUDDY: SetBuddy(reinterpret_cast<HWND>(wParam)); break;
        case UDM_GETPOS32: return Position();
        case UDM_SETPOS32: SetPosition(static_cast<int>(lParam)); break;
        case UDM_SETRANGE32:
            m_lowest = static_cast<int>(wParam);
            m_highest = std::max(m_lowest, static_cast<int>(lParam));
            break;
        case WM_GETDLGCODE: return DLGC_WANTARROWS;
        case WM_KEYDOWN: Step(wParam == VK_UP ? 1 : wParam == VK_DOWN ? -1 : 0); break;
        case WM_MOUSEMOVE: Show(m_hotArrow, ArrowAt(PointFromLParam(lParam))); break;
        case WM_LBUTTONDOWN: OnPress(ArrowAt(PointFromLParam(lParam))); break;
        case WM_LBUTTONUP: LetGoOfMouse(); break;
        case WM_TIMER:
            SetTimer(m_window, kRepeatTimer, kRepeatInterval, nullptr);
            Step(m_heldArrow);
            break;
        case WM_CAPTURECHANGED:
            KillTimer(m_window, kRepeatTimer);
            Show(m_heldArrow, 0);
            break;
        }
        return Control::OnMessage(message, wParam, lParam);
    }

private:
    void SetBuddy(HWND edit) {
        m_buddy.UnsubclassWindow();
        if (!m_buddy.SubclassWindow(edit) || !(Style() & UDS_ALIGNRIGHT))
            return;
        const RECT rect = RectInParent(edit);
        MoveWindow(edit, rect.left, rect.top, Width(rect) - kArrowsWidth - kGapToBuddy, Height(rect), TRUE);
        MoveWindow(m_window, rect.right - kArrowsWidth, rect.top, kArrowsWidth, Height(rect), TRUE);
    }

    /// What the user has typed into the buddy counts, when it is a number.
    int Position() const {
        const std::wstring text = GetWindowTextW(m_buddy.Handle());
        wchar_t* end = nullptr;
        const long typed = std::wcstol(text.c_str(), &end, 10);
        return static_cast<int>(std::clamp<long>(text.empty() || *end ? m_position : typed, m_lowest, m_highest));
    }

    void SetPosition(int position) {
        m_position = std::clamp(position, m_lowest, m_highest);
        SetWindowTextW(m_buddy.Handle(), std::to_wstring(m_position).c_str());
    }

    void Step(int direction) {
        const bool atEnd = Position() == (direction > 0 ? m_highest : m_lowest);
        if (!direction || !IsEnabled() || (atEnd && !(Style() & UDS_WRAP)))
            return;
        SetPosition(!atEnd ? Position() + direction : direction > 0 ? m_lowest : m_highest);
        TellParent(WM_VSCROLL, MAKEWPARAM(SB_THUMBPOSITION, m_position), reinterpret_cast<LPARAM>(m_window));
    }

    int ArrowAt(POINT point) const { return point.y < Client().bottom / 2 ? 1 : -1; }

    void OnPress(int arrow) {
        if (m_buddy.Handle())
            SetFocus(m_buddy.Handle());
        SetCapture(m_window);
        Show(m_heldArrow, arrow);
        SetTimer(m_window, kRepeatTimer, kRepeatDelay, nullptr);
        Step(arrow);
    }

    /// Without a buddy the arrows are part of some field, and have no border.
    void Paint(HDC dc, const RECT& client) override {
        const ControlColours colours = GetControlColours();
        PaintBackground(dc, client, WM_CTLCOLORBTN);
        if (m_buddy.Handle())
            PaintButtonFace(dc, client, {.enabled = IsEnabled()});
        const RECT inner = Inset(client, m_buddy.Handle() ? 1 : 0);
        const int middle = client.bottom / 2;
        for (const int arrow : {1, -1}) {
            const RECT half{inner.left, arrow > 0 ? inner.top : middle, inner.right, arrow > 0 ? middle : inner.bottom};
            if (arrow == m_heldArrow || (arrow == m_hotArrow && CurrentMood().hot))
                FillRoundedRect(dc, half, kControlRadius - 1, arrow == m_heldArrow ? colours.pressed : colours.hover);
            PaintChevron(dc, CentreOf(half), arrow > 0 ? Direction::Up : Direction::Down,
                         TextColour(colours.mutedText));
        }
    }

    Buddy m_buddy{m_window};
    int m_lowest = 0;
    int m_highest = 100;
    int m_position = 0;
    int m_hotArrow = 0; ///< 1 is the upper, -1 the lower one.
    int m_heldArrow = 0;
};

} // namespace

WindowClass UpDownClass() {
    return {UPDOWN_CLASS, 0, ControlProcedure<UpDown>, LoadCursorW(nullptr, IDC_ARROW)};
}

} // namespace Platform
