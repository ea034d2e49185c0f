#include "plugins/layers/dialogs/PictureButton.h"

#include "platform/Rect.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/ToolTips.h"

namespace LumoLayer {

static constexpr int kInset = 2;

DialogItem PictureButton::Item(int id, const RECT& rect) {
    return {WC_BUTTON, L"",         id,           WS_TABSTOP | BS_OWNERDRAW, rect.left,
            rect.top,  Width(rect), Height(rect), WS_EX_CLIENTEDGE};
}

void PictureButton::Attach(HWND button, const wchar_t* hint) {
    SubclassWindow(button);
    if (!hint)
        return;
    const TOOLINFOW tool{.uFlags = TTF_IDISHWND | TTF_SUBCLASS,
                         .hwnd = button,
                         .uId = reinterpret_cast<UINT_PTR>(button),
                         .lpszText = hint};
    m_hint.Create({.style = WS_POPUP, .parent = button, .baseClass = TOOLTIPS_CLASS});
    SendMessageW(m_hint.Handle(), TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool));
}

void PictureButton::Show(TPicture picture) {
    m_picture = std::move(picture);
    RECT client{};
    GetClientRect(Handle(), &client);
    m_icon = PictureIcon(m_picture, {client.right - 2 * kInset, client.bottom - 2 * kInset});
    InvalidateRect(Handle(), nullptr, TRUE);
}

LRESULT PictureButton::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_SETCURSOR)
        return WindowObject::OnMessage(message, wParam, lParam);
    SetCursor(LoadCursorW(nullptr, IDC_HAND));
    return TRUE;
}

std::optional<LRESULT> PictureButton::OnReflected(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_DRAWITEM)
        return WindowObject::OnReflected(message, wParam, lParam);
    const auto& item = *reinterpret_cast<const DRAWITEMSTRUCT*>(lParam);
    FillRect(item.hDC, &item.rcItem, GetSysColorBrush(COLOR_WINDOW));
    m_icon.Draw(item.hDC, item.rcItem);
    return TRUE;
}

} // namespace LumoLayer
