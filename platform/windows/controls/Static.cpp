#include "platform/windows/Cursors.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/controls/Control.h"
#include "platform/windows/controls/ControlClasses.h"

namespace Platform {
namespace {

class Static final : public Control {
public:
    using Control::Control;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case WM_GETDLGCODE: return DLGC_STATIC;
        case WM_LBUTTONDOWN: SendCommand(STN_CLICKED); break;
        case STM_SETIMAGE: Repaint(); return std::exchange(m_picture, lParam);
        }
        return Control::OnMessage(message, wParam, lParam);
    }

private:
    void Paint(HDC dc, const RECT& client) override {
        SetTextColor(dc, GetControlColours().text);
        PaintBackground(dc, client, WM_CTLCOLORSTATIC);
        switch (Style() & SS_TYPEMASK) {
        case SS_ICON: return m_picture ? ShowIcon(dc, reinterpret_cast<HICON>(m_picture)) : ShowNamedIcon(dc);
        case SS_BITMAP: return ShowBitmap(dc, reinterpret_cast<HBITMAP>(m_picture));
        case SS_OWNERDRAW: return AskParentToDraw(dc, client, 0);
        case SS_ETCHEDHORZ: return FillSolidRect(dc, {0, 0, client.right, 1}, GetControlColours().line);
        default: return PaintText(dc, GetWindowTextW(m_window), client, Format(), TextColour(GetTextColor(dc)));
        }
    }

    POINT PictureCentre(SIZE size) const {
        return Style() & SS_CENTERIMAGE ? CentreOf(Client()) : POINT{size.cx / 2, size.cy / 2};
    }

    void ShowIcon(HDC dc, HICON icon) const { PaintIcon(dc, PictureCentre(IconSize(icon)), icon, IsEnabled()); }

    void ShowNamedIcon(HDC dc) const {
        const std::wstring text = GetWindowTextW(m_window);
        if (!text.starts_with(L'#'))
            return;
        const HICON icon = LoadIconW(nullptr, static_cast<int>(std::wcstol(text.c_str() + 1, nullptr, 10)));
        ShowIcon(dc, icon);
        DestroyIcon(icon);
    }

    void ShowBitmap(HDC dc, HBITMAP bitmap) const {
        BITMAP facts{};
        if (!GetObjectW(bitmap, sizeof facts, &facts))
            return;
        const POINT centre = PictureCentre({facts.bmWidth, facts.bmHeight});
        const HDC source = CreateCompatibleDC(dc);
        SelectObject(source, bitmap);
        BitBlt(dc, centre.x - facts.bmWidth / 2, centre.y - facts.bmHeight / 2, facts.bmWidth, facts.bmHeight, source,
               0, 0, SRCCOPY);
        DeleteDC(source);
    }

    UINT Format() const {
        const DWORD style = Style();
        const UINT alignment = style & SS_CENTER ? DT_CENTER : style & SS_RIGHT ? DT_RIGHT : DT_LEFT;
        const UINT oneLine = DT_SINGLELINE | DT_END_ELLIPSIS | (style & SS_CENTERIMAGE ? DT_VCENTER : DT_TOP);
        return (style & (SS_CENTERIMAGE | SS_ENDELLIPSIS) ? oneLine : kWrappedText) | alignment |
               (style & SS_NOPREFIX ? DT_NOPREFIX : 0);
    }

    LPARAM m_picture = 0;
};

} // namespace

WindowClass StaticClass() {
    return {WC_STATIC, kMouseTransparent, ControlProcedure<Static>, LoadCursorW(nullptr, IDC_ARROW)};
}

} // namespace Platform
