#include "platform/windows/Cursors.h"
#include "platform/windows/Input.h"
#include "platform/windows/WindowParts.h"
#include "platform/windows/controls/Control.h"
#include "platform/windows/controls/ControlClasses.h"
#include "platform/windows/dialog/Navigation.h"

namespace Platform {
namespace {

constexpr int kGap = 4;
constexpr int kLabelLeft = kMarkSize + 2 * kFocusRingWidth + kGap;
constexpr int kGroupCaptionLeft = 8;

class Button final : public Control {
public:
    using Control::Control;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case WM_CREATE: OnCreate(); break;
        case WM_GETDLGCODE: return DialogCode();
        case WM_GETPARTS: AddPart(PartsOf(lParam)); break;
        case BM_GETCHECK: return m_check;
        case BM_SETCHECK: Show(m_check, HasMark() ? static_cast<UINT>(wParam) : BST_UNCHECKED); break;
        case BM_SETIMAGE: Show(m_icon, reinterpret_cast<HICON>(lParam)); break;
        case BM_CLICK: Click(); break;
        case WM_MOUSEMOVE: OnMouseMove(PointFromLParam(lParam)); break;
        case WM_LBUTTONDOWN: OnPress(); break;
        case WM_LBUTTONDBLCLK:
            if (!(Style() & BS_NOTIFY))
                OnPress();
            break;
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
    DWORD Kind() const { return Style() & BS_TYPEMASK; }
    bool IsRadioButton() const { return Kind() == BS_RADIOBUTTON || Kind() == BS_AUTORADIOBUTTON; }
    bool HasMark() const { return IsRadioButton() || Kind() == BS_CHECKBOX || Kind() == BS_AUTOCHECKBOX; }

    /// The controls inside a group box are its siblings.
    void OnCreate() const {
        if (Kind() == BS_GROUPBOX)
            SetWindowLongPtrW(m_window, GWL_EXSTYLE, GetWindowLongPtrW(m_window, GWL_EXSTYLE) | WS_EX_TRANSPARENT);
    }

    LRESULT DialogCode() const {
        if (Kind() == BS_GROUPBOX)
            return DLGC_STATIC;
        if (HasMark())
            return DLGC_BUTTON | (IsRadioButton() ? DLGC_RADIOBUTTON : 0);
        return DLGC_BUTTON | (Kind() == BS_DEFPUSHBUTTON ? DLGC_DEFPUSHBUTTON : DLGC_UNDEFPUSHBUTTON);
    }

    void AddPart(WindowParts& parts) const {
        if (HasMark())
            parts.push_back(
                {.rect = Client(), .enabled = IsEnabled(), .checked = m_check == BST_CHECKED, .focused = HasFocus()});
    }

    void OnMouseMove(POINT point) {
        if (const RECT client = Client(); GetCapture() == m_window)
            Show(m_pressed, PtInRect(&client, point));
    }

    void OnPress() {
        SetFocus(m_window);
        SetCapture(m_window);
        Show(m_pressed, true);
    }

    void OnRelease() {
        const bool clicked = m_pressed;
        Show(m_pressed, false);
        LetGoOfMouse();
        if (clicked)
            Click();
    }

    void Click() {
        if (!IsEnabled())
            return;
        if (Kind() == BS_AUTOCHECKBOX)
            Show(m_check, m_check == BST_CHECKED ? BST_UNCHECKED : BST_CHECKED);
        else if (Kind() == BS_AUTORADIOBUTTON)
            for (const HWND other : RadioGroupOf(m_window))
                SendMessageW(other, BM_SETCHECK, other == m_window, 0);
        SendCommand(BN_CLICKED);
    }

    void Paint(HDC dc, const RECT& client) override {
        Mood mood = CurrentMood();
        mood.pressed = m_pressed;
        SetTextColor(dc, GetControlColours().text);
        if (Kind() == BS_GROUPBOX)
            return PaintGroupBox(dc, client);

        PaintBackground(dc, client, HasMark() ? WM_CTLCOLORSTATIC : WM_CTLCOLORBTN);
        if (HasMark())
            PaintWithMark(dc, client, mood);
        else if (Kind() == BS_OWNERDRAW)
            AskParentToDraw(dc, client,
                            (mood.pressed ? ODS_SELECTED : 0) | (mood.focused ? ODS_FOCUS : 0) |
                                (mood.hot ? ODS_HOTLIGHT : 0));
        else
            PaintPushButton(dc, client, mood);
    }

    void PaintPushButton(HDC dc, const RECT& client, Mood mood) const {
        const bool accented = Kind() == BS_DEFPUSHBUTTON && mood.enabled;
        PaintButtonFace(dc, client, mood, accented);

        const std::wstring text = GetWindowTextW(m_window);
        const int icon = IconSize(m_icon).cx;
        const int iconRoom = icon + (icon && !text.empty() ? kGap : 0);
        const int width = iconRoom + MeasureText(text, kOneLineText, 0, Font()).cx;
        const int left = std::max(kGap, (client.right - width) / 2);
        const bool iconLast = Style() & BS_RIGHTBUTTON;
        PaintIcon(dc, {(iconLast ? left + width - icon : left) + icon / 2, CentreOf(client).y}, m_icon, mood.enabled);
        PaintText(dc, text, {iconLast ? left : left + iconRoom, 0, client.right - kFocusRingWidth, client.bottom},
                  LabelFormat(), accented ? GetControlColours().window : TextColour(GetTextColor(dc)));
    }

    /// The mark stands beside the first line of the text, which is level with that of other controls.
    void PaintWithMark(HDC dc, const RECT& client, Mood mood) const {
        const std::wstring text = GetWindowTextW(m_window);
        const UINT format = Style() & BS_MULTILINE ? DT_WORDBREAK : LabelFormat();
        const int height = std::max(LineHeight(), MeasureText(text, format, client.right - kLabelLeft, Font()).cy);
        const int room = std::max<int>(0, client.bottom - height);
        const int top = room / 2;
        const POINT centre{kFocusRingWidth + kMarkSize / 2, (room + 1) / 2 + LineHeight() / 2};
        if (IsRadioButton())
            PaintRadioButton(dc, centre, m_check == BST_CHECKED, mood);
        else
            PaintCheckBox(dc, centre, m_check, mood);
        PaintText(dc, text, {kLabelLeft, top, client.right, top + height}, format, TextColour(GetTextColor(dc)));
    }

    /// Leaves its inside alone.
    void PaintGroupBox(HDC dc, const RECT& client) const {
        const auto inset = static_cast<int>(kControlRadius);
        ExcludeClipRect(dc, inset, LineHeight(), client.right - inset, client.bottom - inset);
        const HBRUSH background = AskParentForBrush(m_window, dc, WM_CTLCOLORSTATIC);
        FillRect(dc, &client, background);
        StrokeRoundedRect(dc, {0, LineHeight() / 2, client.right, client.bottom}, kControlRadius,
                          Mix(GetControlColours().line, GetControlColours().border, 50));

        const std::wstring text = GetWindowTextW(m_window);
        if (text.empty())
            return;
        const int right = kGroupCaptionLeft + MeasureText(text, kOneLineText, 0, Font()).cx;
        const RECT caption{kGroupCaptionLeft, 0, std::min(right, client.right - kGroupCaptionLeft), LineHeight()};
        const RECT gap{caption.left - kGap, 0, caption.right + kGap, caption.bottom};
        FillRect(dc, &gap, background);
        PaintText(dc, text, caption, LabelFormat(), TextColour(GetControlColours().mutedText));
    }

    static UINT LabelFormat() { return DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS; }

    UINT m_check = BST_UNCHECKED;
    HICON m_icon = nullptr;
    bool m_pressed = false;
};

} // namespace

WindowClass ButtonClass() {
    return {WC_BUTTON, CS_DBLCLKS, ControlProcedure<Button>, LoadCursorW(nullptr, IDC_ARROW)};
}

} // namespace Platform
