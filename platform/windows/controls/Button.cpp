#include "platform/windows/Controls.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/Input.h"
#include "platform/windows/controls/Control.h"
#include "platform/windows/controls/Look.h"

namespace Platform {
namespace {

constexpr double kCornerRadius = 6;

/// Around the face, inside the control: one pixel of focus ring, one of gap.
constexpr int kFocusMargin = 2;

constexpr int kHotShade = 6;
constexpr int kPressedShade = 16;

class Button final : public Control {
public:
    using Control::Control;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case WM_GETDLGCODE: return IsDefault() ? DLGC_DEFPUSHBUTTON : DLGC_UNDEFPUSHBUTTON;
        case BM_CLICK: Click(); break;
        case WM_MOUSEMOVE: OnMouseMove(PointFromLParam(lParam)); break;
        case WM_MOUSELEAVE: Show(m_hot, false); break;
        case WM_LBUTTONDOWN: OnPress(); break;
        case WM_LBUTTONUP: OnRelease(); break;
        case WM_KEYDOWN: Show(m_pressed, m_pressed || wParam == VK_SPACE); break;
        case WM_KEYUP:
            if (wParam == VK_SPACE)
                OnRelease();
            break;
        case WM_CAPTURECHANGED:
        case WM_KILLFOCUS: Show(m_pressed, false); break;
        }
        return Control::OnMessage(message, wParam, lParam);
    }

private:
    bool IsDefault() const { return Style() & BS_DEFPUSHBUTTON; }

    void Show(bool& state, bool value) {
        if (std::exchange(state, value) != value)
            Repaint();
    }

    void OnMouseMove(POINT point) {
        RECT client;
        GetClientRect(m_window, &client);
        Show(m_hot, PtInRect(&client, point));
        if (GetCapture() == m_window)
            Show(m_pressed, m_hot);
        const TRACKMOUSEEVENT request{sizeof request, TME_LEAVE, m_window};
        TrackMouseEvent(&request);
    }

    void OnPress() {
        SetFocus(m_window);
        SetCapture(m_window);
        Show(m_pressed, true);
    }

    void OnRelease() {
        const bool clicked = m_pressed;
        Show(m_pressed, false);
        if (GetCapture() == m_window)
            ReleaseCapture();
        if (clicked)
            Click();
    }

    void Click() const {
        if (IsWindowEnabled(m_window))
            SendMessageW(GetParent(m_window), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(m_window), BN_CLICKED),
                         reinterpret_cast<LPARAM>(m_window));
    }

    void Paint(HDC dc, const RECT& client) override {
        const bool accented = IsDefault() && IsWindowEnabled(m_window);
        const int shade = m_pressed ? kPressedShade : m_hot && IsWindowEnabled(m_window) ? kHotShade : 0;
        const COLORREF face = Mix(GetSysColor(accented ? COLOR_HIGHLIGHT : COLOR_WINDOW), RGB(0, 0, 0), shade);
        const auto fill = [&](int inset, COLORREF colour) {
            RECT rect = client;
            InflateRect(&rect, -inset, -inset);
            FillRoundedRect(dc, rect, kCornerRadius - inset, colour);
        };

        PaintBackground(dc, client, WM_CTLCOLORBTN);
        if (GetFocus() == m_window) {
            fill(0, GetSysColor(COLOR_HIGHLIGHT));
            fill(1, GetSysColor(COLOR_WINDOW));
        }
        fill(kFocusMargin, accented ? face : GetSysColor(COLOR_BTNSHADOW));
        fill(kFocusMargin + 1, face);
        PaintText(dc, GetWindowTextW(m_window), client, kOneLineText | DT_CENTER,
                  TextColour(GetSysColor(accented ? COLOR_HIGHLIGHTTEXT : COLOR_BTNTEXT)));
    }

    bool m_hot = false;
    bool m_pressed = false;
};

} // namespace

WindowClass ButtonClass() {
    return {WC_BUTTON, 0, ControlProcedure<Button>, LoadCursorW(nullptr, IDC_ARROW)};
}

} // namespace Platform
