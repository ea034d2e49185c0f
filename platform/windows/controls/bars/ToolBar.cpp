#include "platform/windows/ToolBar.h"

#include "platform/windows/Cursors.h"
#include "platform/windows/Input.h"
#include "platform/windows/ToolTips.h"
#include "platform/windows/WindowObject.h"
#include "platform/windows/WindowParts.h"
#include "platform/windows/controls/Control.h"
#include "platform/windows/controls/ControlClasses.h"

namespace Platform {
namespace {

constexpr int kPadding = 4;
constexpr int kCaptionPadding = 8;
constexpr int kCaptionGap = 2;
constexpr int kSeparatorWidth = 9;
constexpr int kArrowWidth = 12;
constexpr int kNone = -1;

class ToolBar final : public Control {
public:
    using Control::Control;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case TB_ADDBUTTONS: Add({reinterpret_cast<const TBBUTTON*>(lParam), wParam}); return TRUE;
        case TB_ENABLEBUTTON: return Enable(IndexOf(wParam), lParam);
        case TB_ISBUTTONENABLED: return IsUsable(IndexOf(wParam));
        case TB_SETIMAGELIST:
            m_pictures = reinterpret_cast<HIMAGELIST>(lParam);
            Arrange();
            return TRUE;
        case TB_GETRECT: return TellRect(IndexOf(wParam), Pointee<RECT>(lParam));
        case TB_GETMAXSIZE: Pointee<SIZE>(lParam) = ContentSize(); return TRUE;
        case WM_GETDLGCODE: return DLGC_WANTARROWS | (wParam == VK_RETURN ? DLGC_WANTALLKEYS : 0);
        case WM_GETPARTS: AddParts(PartsOf(lParam)); break;
        case WM_MOUSEMOVE: Show(m_hot, UsableAt(PointFromLParam(lParam))); break;
        case WM_MOUSELEAVE: Show(m_hot, kNone); break;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK: OnMouseDown(PointFromLParam(lParam)); break;
        case WM_LBUTTONUP: OnMouseUp(PointFromLParam(lParam)); break;
        case WM_CAPTURECHANGED: Show(m_pressed, kNone); break;
        case WM_KEYDOWN: OnKey(wParam); break;
        case WM_SETFONT: {
            const LRESULT answer = Control::OnMessage(message, wParam, lParam);
            Arrange();
            return answer;
        }
        }
        return Control::OnMessage(message, wParam, lParam);
    }

private:
    struct Button : TBBUTTON {
        RECT rect{};

        bool IsSeparator() const { return fsStyle & BTNS_SEP; }
        bool Drops() const { return fsStyle & BTNS_WHOLEDROPDOWN; }
    };

    int Count() const { return static_cast<int>(m_buttons.size()); }

    int IndexOf(WPARAM id) const {
        const auto matches = [&](const Button& button) {
            return !button.IsSeparator() && button.idCommand == static_cast<int>(id);
        };
        const auto found = std::ranges::find_if(m_buttons, matches);
        return found == m_buttons.end() ? kNone : static_cast<int>(found - m_buttons.begin());
    }

    bool IsUsable(int index) const {
        return index >= 0 && index < Count() && m_buttons[index].enabled && !m_buttons[index].IsSeparator();
    }

    int UsableAt(POINT point) const {
        const auto holds = [&](const Button& button) { return PtInRect(&button.rect, point); };
        const auto found = std::ranges::find_if(m_buttons, holds);
        const auto index = static_cast<int>(found - m_buttons.begin());
        return IsUsable(index) ? index : kNone;
    }

    /// From that button on, itself included.
    int NextUsable(int index, int step) const {
        while (index >= 0 && index < Count() && !IsUsable(index))
            index += step;
        return IsUsable(index) ? index : kNone;
    }

    /// The one that the keys go to; kNone when all are disabled.
    int Current() const { return IsUsable(m_current) ? m_current : NextUsable(0, 1); }

    void Add(std::span<const TBBUTTON> buttons) {
        for (const TBBUTTON& button : buttons)
            m_buttons.push_back({button});
        Arrange();
    }

    bool Enable(int index, bool enabled) {
        if (index == kNone)
            return false;
        Show(m_buttons[index].enabled, enabled);
        return true;
    }

    bool TellRect(int index, RECT& rect) const {
        if (index != kNone)
            rect = m_buttons[index].rect;
        return index != kNone;
    }

    // Layout

    SIZE PictureSize() const {
        SIZE size{};
        return m_pictures && ImageList_GetIconSize(m_pictures, &size.cx, &size.cy) ? size : SIZE{};
    }

    bool HasCaptions() const {
        return std::ranges::any_of(m_buttons, [](const Button& button) { return !button.text.empty(); });
    }

    SIZE ContentSize() const {
        return {m_buttons.empty() ? 0 : m_buttons.back().rect.right,
                PictureSize().cy + 2 * kPadding + (HasCaptions() ? LineHeight() + kCaptionGap : 0)};
    }

    int WidthOf(const Button& button) const {
        if (button.IsSeparator())
            return kSeparatorWidth;
        const int picture = PictureSize().cx + (button.Drops() ? kArrowWidth : 0) + 2 * kPadding;
        return std::max(picture, button.text.empty() ? 0 : TextWidth(button.text) + 2 * kCaptionPadding);
    }

    void Arrange() {
        int left = 0;
        const int height = ContentSize().cy;
        for (Button& button : m_buttons) {
            button.rect = {left, 0, left + WidthOf(button), height};
            left = button.rect.right;
        }
        ArrangeHints();
        Repaint();
    }

    void ArrangeHints() {
        for (const Button& button : m_buttons) {
            if (button.hint.empty())
                continue;
            m_hints.Create({.style = WS_POPUP, .parent = m_window, .baseClass = TOOLTIPS_CLASS}); // fails from then on
            const TOOLINFOW tool{.uFlags = TTF_SUBCLASS,
                                 .hwnd = m_window,
                                 .uId = static_cast<UINT_PTR>(button.idCommand),
                                 .rect = button.rect,
                                 .lpszText = button.hint.c_str()};
            SendMessageW(m_hints.Handle(), TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool));
        }
    }

    // Input

    void OnMouseDown(POINT point) {
        const int index = UsableAt(point);
        if (index == kNone)
            return;
        m_current = index;
        SetCapture(m_window);
        Show(m_pressed, index);
    }

    void OnMouseUp(POINT point) {
        const int pressed = m_pressed;
        LetGoOfMouse();
        if (pressed != kNone && UsableAt(point) == pressed)
            Press(pressed);
    }

    void OnKey(WPARAM key) {
        const int current = Current();
        if (current == kNone)
            return;
        if (key == VK_LEFT || key == VK_RIGHT) {
            const int step = key == VK_LEFT ? -1 : 1;
            const int next = NextUsable(current + step, step);
            Show(m_current, next == kNone ? current : next);
        } else if (key == VK_SPACE || key == VK_RETURN || (key == VK_DOWN && m_buttons[current].Drops())) {
            Press(current);
        }
    }

    /// The owner may change the buttons or destroy the bar.
    void Press(int index) {
        const int id = m_buttons[index].idCommand;
        if (!m_buttons[index].Drops()) {
            TellParent(WM_COMMAND, MAKEWPARAM(id, 0), reinterpret_cast<LPARAM>(m_window));
            return;
        }
        NMTOOLBAR notice{{}, id, m_buttons[index].rect};
        MapWindowRect(m_window, nullptr, &notice.rcButton);
        Show(m_dropped, index);
        SendNotify(TBN_DROPDOWN, notice.hdr);
        Show(m_dropped, kNone);
    }

    void AddParts(WindowParts& parts) const {
        const RECT client = Client();
        for (int index = 0; index < Count(); ++index) {
            const Button& button = m_buttons[index];
            RECT rect = button.rect;
            if (!button.IsSeparator() && IntersectRect(&rect, &rect, &client))
                parts.push_back({.rect = rect,
                                 .id = button.idCommand,
                                 .enabled = IsEnabled() && button.enabled,
                                 .focused = HasFocus() && index == Current()});
        }
    }

    // Painting

    void Paint(HDC dc, const RECT& client) override {
        PaintBackground(dc, client, WM_CTLCOLORBTN);
        for (int index = 0; index < Count(); ++index)
            PaintButton(dc, index);
    }

    void PaintButton(HDC dc, int index) const {
        const Button& button = m_buttons[index];
        const ControlColours colours = GetControlColours();
        const POINT middle = CentreOf(button.rect);
        if (button.IsSeparator())
            return FillSolidRect(
                dc, {middle.x, button.rect.top + kPadding, middle.x + 1, button.rect.bottom - kPadding}, colours.line);

        const bool enabled = IsEnabled() && button.enabled;
        const bool pressed = index == m_dropped || (index == m_pressed && index == m_hot);
        if (enabled && (pressed || index == m_hot))
            FillRoundedRect(dc, button.rect, kControlRadius, pressed ? colours.pressed : colours.hover);
        if (HasFocus() && index == Current())
            StrokeFocusRing(dc, button.rect);

        const int pictureWidth = PictureSize().cx;
        const int left = middle.x - (pictureWidth + (button.Drops() ? kArrowWidth : 0)) / 2;
        const int height = button.rect.top + kPadding + PictureSize().cy / 2;
        if (const HICON icon = ImageList_GetIcon(m_pictures, button.iBitmap, ILD_TRANSPARENT)) {
            PaintIcon(dc, {left + pictureWidth / 2, height}, icon, enabled);
            DestroyIcon(icon);
        }
        if (button.Drops())
            PaintChevron(dc, {left + pictureWidth + kArrowWidth / 2 + 1, height}, Direction::Down,
                         enabled ? colours.mutedText : colours.disabledText);
        PaintText(dc, button.text,
                  {button.rect.left, button.rect.bottom - kPadding - LineHeight(), button.rect.right,
                   button.rect.bottom - kPadding},
                  kRowText | DT_CENTER, enabled ? colours.text : colours.disabledText);
    }

    std::vector<Button> m_buttons;
    HIMAGELIST m_pictures = nullptr;
    WindowObject m_hints;
    int m_current = kNone; ///< That the keys go to, while it is enabled.
    int m_hot = kNone;
    int m_pressed = kNone; ///< By the mouse.
    int m_dropped = kNone;
};

} // namespace

WindowClass ToolBarClass() {
    return {TOOLBARCLASSNAME, CS_DBLCLKS, ControlProcedure<ToolBar>, LoadCursorW(nullptr, IDC_ARROW)};
}

} // namespace Platform
