#include "platform/windows/LinkLabel.h"

#include "platform/windows/Cursors.h"
#include "platform/windows/Input.h"
#include "platform/windows/controls/Control.h"
#include "platform/windows/controls/ControlClasses.h"

namespace Platform {
namespace {

/// Beside the text, for the focus ring.
constexpr int kMargin = kFocusRingWidth + 1;

class LinkLabel final : public Control {
public:
    using Control::Control;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case WM_GETDLGCODE: return DLGC_BUTTON | DLGC_UNDEFPUSHBUTTON;
        case BM_CLICK: Click(); break;
        case WM_LBUTTONDOWN:
            if (Style() & WS_TABSTOP)
                SetFocus(m_window);
            SetCapture(m_window);
            break;
        case WM_LBUTTONUP: OnRelease(PointFromLParam(lParam)); break;
        case WM_KEYDOWN:
            if (wParam == VK_SPACE)
                Click();
            break;
        }
        return Control::OnMessage(message, wParam, lParam);
    }

private:
    void OnRelease(POINT point) {
        const RECT client = Client();
        const bool pressed = GetCapture() == m_window;
        LetGoOfMouse();
        if (pressed && PtInRect(&client, point))
            Click();
    }

    void Click() const {
        if (IsEnabled())
            SendCommand(BN_CLICKED);
    }

    void Paint(HDC dc, const RECT& client) override {
        PaintBackground(dc, client, WM_CTLCOLORSTATIC);
        const ControlColours colours = GetControlColours();
        const Mood mood = CurrentMood();
        const std::wstring text = GetWindowTextW(m_window);
        const int width = std::min(MeasureText(text, kOneLineText, 0, Font()).cx, client.right - 2 * kMargin);
        const int top = (client.bottom - LineHeight()) / 2;
        const RECT line{kMargin, top, kMargin + width, top + LineHeight()};
        const COLORREF colour = TextColour(mood.hot ? colours.accentPressed : colours.accent);
        PaintText(dc, text, line, kOneLineText | DT_END_ELLIPSIS, colour);
        if (mood.hot)
            FillSolidRect(dc, {line.left, line.bottom - 2, line.right, line.bottom - 1}, colour);
        if (mood.focused)
            StrokeFocusRing(dc, {0, std::max(0, line.top - 2), line.right + kMargin, line.bottom + 2});
    }
};

} // namespace

WindowClass LinkLabelClass() {
    return {WC_LINK, 0, ControlProcedure<LinkLabel>, LoadCursorW(nullptr, IDC_HAND)};
}

} // namespace Platform
